/*
 * Lays out a scrollable page with a heading, a picture, optional content from the caller and one
 * button that starts creating a wallet. It holds no state: progress and the press handler come
 * from the caller and go on to the button.
 */
import type { ReactNode } from "react";
import { ScrollView, StyleSheet } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { BOTTOM_TAB_CLEARANCE } from "@/base/config/constants";
import { useColorMode } from "@/base/settings/useColorMode";
import { WalletPicture } from "../brand/WalletPicture";
import { AccountActionButton } from "../buttons/AccountActionButton";
import { CreateAccountIcon } from "../icons/accountIcons";
import { SCREEN_PADDING, STEP_COLUMN } from "../measures/measures";
import { Text } from "../text/Text";

type Props = {
  heading: string;
  /** The button's text. */
  text: string;
  subText: string;
  /**
   * Passed to the button with `text`, `subText` and `onPress` as rest props, so any prop added to
   * this type also ends up there unless it is taken out first.
   */
  loading: boolean;
  onPress: () => void;
  /** What the wallet is for. */
  children?: ReactNode;
};

/** Shown in a tab that doesn't have a wallet yet. Offers to create one. */
export function WalletInvitation({ heading, children, ...button }: Props) {
  const { colorScheme } = useColorMode();
  // Added to the top padding, so the heading starts 16 below the status bar or notch.
  const { top } = useSafeAreaInsets();
  return (
    <ScrollView
      style={{ backgroundColor: colorScheme.background }}
      contentContainerStyle={[styles.page, { paddingTop: top + 16 }]}
    >
      <Text role="heading" style={[styles.heading, { color: colorScheme.lightestGray }]}>
        {heading}
      </Text>
      <WalletPicture size={200} />
      {children}
      <AccountActionButton icon={<CreateAccountIcon />} {...button} />
    </ScrollView>
  );
}

/**
 * Order matters around the spread: keys after `STEP_COLUMN` override its values, while
 * `alignItems` before it would give way. The bottom padding lets the button scroll clear of the
 * tab bar.
 */
const styles = StyleSheet.create({
  page: {
    alignItems: "center",
    ...STEP_COLUMN,
    gap: 21,
    paddingHorizontal: SCREEN_PADDING,
    paddingBottom: BOTTOM_TAB_CLEARANCE,
  },
  heading: { fontFamily: "SpaceGrotesk_Bold", fontSize: 28, lineHeight: 36, textAlign: "center" },
});
