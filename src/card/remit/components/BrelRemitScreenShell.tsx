import type { ReactNode, RefObject } from "react";
import { ScrollView } from "react-native";
import { isConfigMissing, useServerConfigStore } from "@/base/config/useServerConfigStore";
import { useFormScroll } from "@/ui/keyboard/useFormScroll";
import { dismissOnDrag } from "@/ui/keyboard/dismissOnDrag";
import { useBottomCtaPadding } from "@/ui/layout/useBottomCtaPadding";
import { LoadingIndicator } from "@/ui/loading/LoadingIndicator";
import { RefreshControl } from "@/ui/refresh/RefreshControl";
import { useHasCardStoreLoaded } from "../../account/useCardAccount";
import { refreshBrel } from "../../client/cardQueries";
import { pageContent } from "../../components/pageContent";
import { Section } from "../../components/Section";
import { BrelCardSignIn } from "../../signIn/BrelCardSignIn";
import { useRemitQueryScope } from "../access/remitQueries";

type Props = {
  children: ReactNode;
  scrollRef?: RefObject<ScrollView | null>;
  refreshing?: boolean;
  onRefresh?: () => void;
  /** Leaves room for the tab bar. */
  tabClearance?: boolean;
};

const TAB_CLEARANCE = 120;
const BOTTOM_MARGIN = 24;

/** The scroll view that all remittance screens share. */
export function BrelRemitScreenShell({
  children,
  scrollRef,
  refreshing = false,
  onRefresh,
  tabClearance = false,
}: Props) {
  const { formScroll, keyboardHeight, ensureFocusedInputVisible } = useFormScroll();
  const bottom = useBottomCtaPadding();
  const paddingBottom = (tabClearance ? TAB_CLEARANCE : bottom + BOTTOM_MARGIN) + keyboardHeight;
  const { ref: ownRef, ...scroll } = formScroll;
  return (
    <ScrollView
      // Focusable, so that the arrow keys can scroll a page with nothing to press.
      tabIndex={0}
      {...scroll}
      ref={(page) => {
        ownRef.current = page;
        if (scrollRef) scrollRef.current = page;
      }}
      keyboardDismissMode={dismissOnDrag}
      onFocus={ensureFocusedInputVisible}
      contentContainerStyle={[pageContent, { paddingBottom }]}
      refreshControl={onRefresh && <RefreshControl refreshing={refreshing} onRefresh={onRefresh} />}
    >
      {children}
    </ScrollView>
  );
}

/** After a reload, it takes a moment until the wallet knows whether the user is signed in. */
export function useIsSessionKnown(): boolean {
  const hasStore = useHasCardStoreLoaded();
  const hasConfig = useServerConfigStore(
    (state) => state.serverConfig !== null || isConfigMissing(state),
  );
  return hasStore && hasConfig;
}

/** Shows its content to signed-in users, and the sign-in form to everyone else. */
export function ForSignedIn({ children }: { children: ReactNode }) {
  const { credentialed } = useRemitQueryScope();
  const isKnown = useIsSessionKnown();
  if (credentialed) return children;
  if (isKnown) return <BrelCardSignIn onSignedIn={() => void refreshBrel()} />;
  return <Loading />;
}

export const Loading = () => (
  <Section style={{ alignItems: "center" }}>
    <LoadingIndicator size={36} />
  </Section>
);
