/*
 * Shows the selected asset as a button that opens a bottom sheet with all options. The parent owns
 * the selection: a tap in the sheet goes through `choose`, which closes the sheet and reports the
 * new id, and the button changes once `selectedId` does. Only whether the sheet is open is kept
 * here. The button and the rows get their icons from the same helper, and balances appear only in
 * the rows, masked if the user hides them.
 */
import { useState, type ReactNode } from "react";
import { Pressable, ScrollView, StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { AppColors } from "@/base/theme/palette";
import { useTranslation } from "@/i18n/useTranslation";
import { fieldStyle } from "@/ui/fields/formStyle";
import { LineIcon } from "@/ui/icons/LineIcon";
import { pressOnSpace } from "@/ui/keyboard/pressOnSpace";
import { RADIUS } from "@/ui/measures/measures";
import { maskValue } from "@/ui/preferences/maskValue";
import { useUIPreferencesStore } from "@/ui/preferences/useUIPreferencesStore";
import { BottomSheetDrawer } from "@/ui/sheets/BottomSheetDrawer";
import { BottomSheetModalHeader } from "@/ui/sheets/BottomSheetModalHeader";
import { useSheetScroll } from "@/ui/sheets/useSheetScroll";
import { summaryColors } from "@/ui/summary/summaryColors";
import { Text } from "@/ui/text/Text";
import { TokenIcon } from "@/ui/tokens/TokenIcon";

/**
 * The `id` is what `onSelect` reports and is also the React key of the row, so it must be unique
 * within the list.
 */
export type SendAssetOption = {
  /** A user token's identifier, or the coin's name. */
  id: string;
  symbol: string;
  /**
   * Shown as given, apart from masking, so the caller formats it.
   */
  balanceText: string;
  /**
   * Decides whether `id` goes to `TokenIcon` as a token identifier. For the coin it must be false,
   * since its `id` is just a name.
   */
  isNVT: boolean;
};

type Props = {
  options: readonly SendAssetOption[];
  /**
   * May match none of the options; the button then shows the "select asset" title and no icon.
   */
  selectedId: string;
  /**
   * Not called when the user taps the asset that's already selected.
   */
  onSelect: (id: string) => void;
  /** Replaces the default icon of the coin or token. */
  renderIcon?: (option: SendAssetOption) => ReactNode;
};

/** Lets the user choose which asset to send. It can't be opened if the only asset is already selected. */
export function SendAssetSelector({ options, selectedId, onSelect, renderIcon }: Props) {
  const { t } = useTranslation("wallet");
  const { colorMode, colorScheme } = useColorMode();
  const isHidden = useUIPreferencesStore((state) => state.hideBalances);
  const [isOpen, setIsOpen] = useState(false);
  // Links the list to the sheet: `listScroll` goes on the `ScrollView`, and the drawer reads the
  // scroll offset through `scrolled`.
  const [scrolled, listScroll] = useSheetScroll();
  const { ground, line } = summaryColors[colorMode];
  const strong = { color: colorScheme.lightestGray };
  // Looked up on each render, so it follows changes to `options` as well as to `selectedId`.
  const chosen = options.find(({ id }) => id === selectedId);
  // A single option still counts as a choice while it isn't selected; otherwise the user couldn't
  // pick it. One option that's selected gives false, which disables the button and hides its
  // chevron.
  const hasChoice = !chosen || options.length > 1;
  // Used for the sheet's heading and label, as the button's placeholder, and at the start of the
  // button's accessible name.
  const title = t("send.selectAsset");

  // `renderIcon` can return null or undefined for some options to get the default icon for just
  // those.
  const iconOf = (option: SendAssetOption) =>
    renderIcon?.(option) ?? (
      <TokenIcon
        size={32}
        symbol={option.symbol}
        nvtIdentifier={option.isNVT ? option.id : undefined}
      />
    );
  // Closes the sheet in either case, so tapping the current asset simply dismisses it without
  // making the form react to a change.
  const choose = (id: string) => {
    setIsOpen(false);
    if (id !== selectedId) onSelect(id);
  };
  return (
    <View>
      <Text style={[fieldStyle.label, styles.caption, strong]}>{t("send.asset")}</Text>
      <Pressable
        role="button"
        aria-label={chosen ? `${title}, ${chosen.symbol}` : title}
        disabled={!hasChoice}
        onPress={() => setIsOpen(true)}
        style={({ pressed }) => [
          styles.control,
          { backgroundColor: ground, borderColor: line },
          pressed && styles.pressed,
        ]}
      >
        {chosen && iconOf(chosen)}
        <Text numberOfLines={1} style={[styles.symbol, strong]}>
          {chosen?.symbol ?? title}
        </Text>
        {hasChoice && <LineIcon name="chevronDown" size={18} color={colorScheme.grayPrimary} />}
      </Pressable>
      <BottomSheetDrawer
        visible={isOpen}
        label={title}
        onClose={() => setIsOpen(false)}
        contentScrollOffsetRef={scrolled}
      >
        <BottomSheetModalHeader title={title} />
        <ScrollView
          bounces={false}
          showsVerticalScrollIndicator={false}
          {...listScroll}
          contentContainerStyle={styles.list}
        >
          {options.map((option) => {
            // Comparing objects works because `chosen` comes from this same array in the same
            // render. With no match it's undefined, and no row is checked.
            const isChosen = option === chosen;
            // A tap and the space key are given the same `choose` call, so keep the two handlers
            // in step.
            return (
              <Pressable
                key={option.id}
                role="radio"
                aria-checked={isChosen}
                onPress={() => choose(option.id)}
                {...pressOnSpace(() => choose(option.id))}
                style={({ pressed }) => [
                  styles.row,
                  isChosen && styles.chosen,
                  pressed && styles.pressed,
                ]}
              >
                {iconOf(option)}
                <Text numberOfLines={1} style={[styles.symbol, strong]}>
                  {option.symbol}
                </Text>
                <Text style={[styles.balance, strong]}>
                  {maskValue(option.balanceText, isHidden)}
                </Text>
                <View style={styles.check}>
                  {isChosen && <LineIcon name="check" size={18} color={colorScheme.primary} />}
                </View>
              </Pressable>
            );
          })}
        </ScrollView>
      </BottomSheetDrawer>
    </View>
  );
}

/**
 * The `check` column keeps its width even when empty, so that the balances line up whichever row
 * is chosen. `symbol` takes up the remaining width and is cut to one line.
 */
const styles = StyleSheet.create({
  caption: { marginBottom: 8 },
  control: {
    flexDirection: "row",
    alignItems: "center",
    gap: 12,
    minHeight: 56,
    paddingHorizontal: 16,
    borderWidth: 1,
    borderRadius: RADIUS.card,
  },
  symbol: { flex: 1, fontFamily: "SpaceGrotesk_500", fontSize: 16, lineHeight: 24 },
  list: { padding: 12, gap: 4 },
  row: {
    flexDirection: "row",
    alignItems: "center",
    gap: 12,
    minHeight: 56,
    paddingHorizontal: 12,
    borderRadius: RADIUS.card,
  },
  chosen: { backgroundColor: AppColors.bgBlueTransparent },
  balance: { fontFamily: "Manrope_600", fontSize: 14, lineHeight: 20 },
  check: { width: 20, alignItems: "center" },
  pressed: { opacity: 0.6 },
});
