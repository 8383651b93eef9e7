/*
 * Lays out an order's page and picks one of three views: an error with a retry button, the content
 * with its footer, or a loading indicator. The error is checked first, so it replaces the content
 * even if there are children. `HoldLastTree` wraps all three, so `closing` applies to whichever
 * was shown last.
 */
import type { ReactNode } from "react";
import { ScrollView, StyleSheet, View } from "react-native";
import { isUnavailable } from "@/base/query/useApiState";
import { AppColors } from "@/base/theme/palette";
import { useTranslation } from "@/i18n/useTranslation";
import { Button } from "@/ui/buttons/Button";
import { FooterMessages } from "@/ui/layout/FooterMessages";
import { useBottomCtaPadding } from "@/ui/layout/useBottomCtaPadding";
import { PAGE_COLUMN, SCREEN_PADDING } from "@/ui/measures/measures";
import { HoldLastTree } from "@/ui/navigation/HoldLastTree";
import { Text } from "@/ui/text/Text";
import { LoadingIndicator } from "@/ui/loading/LoadingIndicator";
import { useRefreshByUser } from "@/ui/refresh/useRefreshByUser";

/**
 * Lists only the fields needed here, so a plain object can take the place of a full query result.
 */
type Query = {
  data?: unknown;
  isError: boolean;
  errorUpdateCount: number;
  isFetching: boolean;
  fetchStatus: string;
  refetch: () => Promise<unknown>;
};

type Props = {
  query: Query;
  /** Keeps the last content while the screen closes. */
  closing: boolean;
  /** Messages above `footer`, which stays in view however tall they are. */
  messages?: ReactNode;
  /**
   * `messages` are rendered inside this footer's block, so they don't appear without it, even if
   * `ownFooter` is given.
   */
  footer?: ReactNode;
  /** Like `footer`, but with its own padding. */
  ownFooter?: ReactNode;
  /** Empty until the order has loaded. */
  children: ReactNode;
};

/** An order's page, with its loading and error states. */
export function OrderFrame({ query, closing, messages, footer, ownFooter, children }: Props) {
  const { t } = useTranslation("common");
  const bottomPadding = useBottomCtaPadding();
  // Only refetches by the user are shown, since the order is also polled every few seconds.
  const { isRefetchingByUser, refetchByUser } = useRefreshByUser(query.refetch);
  // The retry button is disabled only while both flags are true, so a poll alone leaves it usable.
  // TanStack Query reports "paused" when a fetch is waiting for a connection, which selects the
  // network message over the server one.
  return (
    <HoldLastTree hold={closing}>
      {isUnavailable(query) ? (
        <View style={styles.middle}>
          <Text accessibilityLiveRegion="polite" role="alert" variant="body" style={styles.text}>
            {t(query.fetchStatus === "paused" ? "networkUnstable" : "serverError")}
          </Text>
          <Button
            disabled={isRefetchingByUser && query.isFetching}
            onPress={() => void refetchByUser()}
          >
            {t("retry")}
          </Button>
        </View>
      ) : children ? (
        <View style={styles.screen}>
          <ScrollView contentContainerStyle={styles.content}>{children}</ScrollView>
          {footer && (
            <View style={[styles.footer, { paddingBottom: bottomPadding }]}>
              <FooterMessages>{messages}</FooterMessages>
              <View style={styles.actions}>{footer}</View>
            </View>
          )}
          {ownFooter}
        </View>
      ) : (
        <View style={styles.middle} testID="order-loading">
          <LoadingIndicator size="large" color={AppColors.primary} />
        </View>
      )}
    </HoldLastTree>
  );
}

/**
 * `flex: 1` limits `screen` to the available height, so the content scrolls while the footer stays
 * below it.
 */
const styles = StyleSheet.create({
  screen: { flex: 1, ...PAGE_COLUMN },
  content: { padding: SCREEN_PADDING, gap: 12 },
  footer: { paddingHorizontal: SCREEN_PADDING, paddingTop: 12 },
  actions: { gap: 12 },
  middle: { flex: 1, alignItems: "center", justifyContent: "center", gap: 16, padding: 24 },
  text: { textAlign: "center" },
});
