import { truncateWalletAddress } from "@/base/addresses/addresses";
import { isSameAddress } from "@/base/addresses/evmAddress";
import { useState } from "react";
import { Pressable, ScrollView, StyleSheet, View } from "react-native";
import { useTranslation } from "@/i18n/useTranslation";
import { LineIcon } from "@/ui/icons/LineIcon";
import { TOUCH_SIZE } from "@/ui/measures/measures";
import { BottomSheetDrawer } from "@/ui/sheets/BottomSheetDrawer";
import { TokenIcon } from "@/ui/tokens/TokenIcon";
import { getKnownSwapTokens, type SwapToken } from "../../contracts/swapTokens";
import { chineseOr } from "../../chineseOr";
import { useVexaWallet } from "../../wallet/useVexaWallet";
import { TradeColors, useTradeTheme } from "./tradeTheme";
import { SheetHeader } from "./SheetHeader";
import { TradeText } from "./TradeText";

type Props = {
  selectedToken?: SwapToken;
  onSelect: (token: SwapToken) => void;
  /** The other token of the pair, which can't be chosen. */
  otherToken?: SwapToken;
  disabled?: boolean;
  /** What screen readers call the button. */
  name?: string;
};

/** Lets the user choose one of the exchange's tokens. */
export function TokenSelect({ selectedToken, onSelect, otherToken, disabled, name }: Props) {
  const { t } = useTranslation("tradeAndEarn");
  const theme = useTradeTheme();
  const { networkMode } = useVexaWallet();
  const [isOpen, setIsOpen] = useState(false);
  const title = chineseOr("选择代币", "tradeAndEarn:swap.selectToken");
  const tokens = getKnownSwapTokens(networkMode).filter(
    ({ address }) => !isSameAddress(address, otherToken?.address),
  );
  const caption = selectedToken?.symbol ?? chineseOr("选择", "tradeAndEarn:swap.selectToken");
  return (
    <>
      <Pressable
        role="button"
        aria-label={`${name ?? t("swap.selectToken")}: ${caption}`}
        disabled={disabled}
        onPress={() => setIsOpen(true)}
        style={[styles.button, { borderColor: theme.borderColor }, disabled && styles.dimmed]}
      >
        {selectedToken && <TokenIcon symbol={selectedToken.symbol} size={22} />}
        <TradeText variant="strong">{caption}</TradeText>
        <LineIcon name="chevronDown" size={16} color={theme.textGrey} />
      </Pressable>
      <BottomSheetDrawer
        visible={isOpen}
        label={title}
        onClose={() => setIsOpen(false)}
        ownButtons="ready"
        backgroundStyle={styles.sheet}
      >
        <ScrollView contentContainerStyle={styles.list}>
          <SheetHeader title={title} onClose={() => setIsOpen(false)} />
          {tokens.map((token) => {
            const isChosen = isSameAddress(token.address, selectedToken?.address);
            return (
              <Pressable
                key={token.address ?? token.symbol}
                role="button"
                aria-label={token.symbol}
                // For a chosen button, phones use the selected state, and browsers the pressed state.
                accessibilityState={{ selected: isChosen }}
                aria-pressed={isChosen}
                onPress={() => {
                  onSelect(token);
                  setIsOpen(false);
                }}
                style={[styles.row, isChosen && styles.chosen]}
              >
                <TokenIcon symbol={token.symbol} size={28} />
                <View style={styles.names}>
                  <TradeText variant="strong">{token.symbol}</TradeText>
                  <TradeText variant="caption" tone="grey">
                    {token.name}
                  </TradeText>
                </View>
                {token.address && (
                  <TradeText variant="caption" tone="grey">
                    {truncateWalletAddress(token.address, 6, 4)}
                  </TradeText>
                )}
              </Pressable>
            );
          })}
        </ScrollView>
      </BottomSheetDrawer>
    </>
  );
}

const styles = StyleSheet.create({
  button: {
    flexDirection: "row",
    alignItems: "center",
    gap: 8,
    minHeight: TOUCH_SIZE,
    paddingHorizontal: 12,
    borderWidth: 1,
    borderRadius: 12,
  },
  dimmed: { opacity: 0.5 },
  sheet: { backgroundColor: TradeColors.surface, borderTopColor: TradeColors.borderColor },
  list: { padding: 16, gap: 4 },
  row: {
    flexDirection: "row",
    flexWrap: "wrap",
    alignItems: "center",
    columnGap: 12,
    padding: 12,
    borderRadius: 12,
  },
  chosen: { backgroundColor: `${TradeColors.primary}26` },
  // With large text, the address moves below the names.
  names: { flex: 1, minWidth: 90 },
});
