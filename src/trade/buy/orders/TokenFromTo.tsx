/*
 * Lays out a payment as two legs with an arrow between them. The row is a button if `onPress` is
 * given and a plain view otherwise, with the same content in both cases. Amounts arrive as decimal
 * strings and are formatted here before `Leg` draws them beside the icon and name.
 */
import { memo, type ReactElement } from "react";
import { Pressable, StyleSheet, View, type StyleProp, type ViewStyle } from "react-native";
import { amountFormatted, formatNumber } from "@/base/amounts/formatNumber";
import { useColorMode } from "@/base/settings/useColorMode";
import { LineIcon } from "@/ui/icons/LineIcon";
import { RADIUS } from "@/ui/measures/measures";
import { summaryColors } from "@/ui/summary/summaryColors";
import { Text } from "@/ui/text/Text";
import { TokenIcon } from "@/ui/tokens/TokenIcon";
import { MAX_DECIMALS } from "../tieredQuote";

export type TokenLeg = {
  name: string;
  /** In whole units. */
  amount: string;
  /**
   * `symbol` and `chain` are read just for the default icon, so they have no effect if
   * `tokenIconElement` is set.
   */
  symbol?: string;
  chain?: number;
  /** Replaces the symbol's icon. */
  tokenIconElement?: ReactElement;
};

type Props = {
  from: TokenLeg;
  to: TokenLeg;
  iconRight?: boolean;
  style?: StyleProp<ViewStyle>;
  onPress?: () => void;
};

/** What's paid, in full, and what's received for it. */
export const TokenFromTo = memo(function TokenFromTo({
  from,
  to,
  iconRight,
  style,
  onPress,
}: Props) {
  const { colorMode, colorScheme } = useColorMode();
  const { ground } = summaryColors[colorMode];
  // The received amount is rounded down so that the row doesn't promise more than arrives. With
  // two decimals, for example, 1.239 would become 1.23, not 1.24.
  const content = (
    <>
      <Leg leg={from} amount={formatNumber(from.amount)} />
      <LineIcon name="arrowRight" size={18} color={colorScheme.grayPrimary} />
      <Leg leg={to} amount={amountFormatted(to.amount, MAX_DECIMALS, "floor")} />
      {iconRight && <LineIcon name="chevronRight" size={18} color={colorScheme.grayPrimary} />}
    </>
  );
  // The caller's `style` comes last, so it can override the layout and the background.
  const rowStyle = [styles.row, { backgroundColor: ground }, style];
  if (!onPress) return <View style={rowStyle}>{content}</View>;
  return (
    <Pressable
      role="button"
      onPress={onPress}
      style={({ pressed }) => [rowStyle, pressed && styles.pressed]}
    >
      {content}
    </Pressable>
  );
});

/**
 * Both legs have `flex: 1` and share the width equally, whatever their texts. The chain badge
 * depends on `chain` being defined, not on its truthiness, so a chain numbered 0 would still get
 * one.
 */
function Leg({ leg, amount }: { leg: TokenLeg; amount: string }) {
  const { colorScheme } = useColorMode();
  const { name, symbol, chain, tokenIconElement } = leg;
  return (
    <View style={styles.leg}>
      {tokenIconElement ?? (
        <TokenIcon size={32} symbol={symbol} chain={chain} showChainBadge={chain !== undefined} />
      )}
      <View style={styles.texts}>
        <Text style={[styles.amount, { color: colorScheme.lightestGray }]}>{amount}</Text>
        <Text numberOfLines={2} style={[styles.name, { color: colorScheme.grayPrimary }]}>
          {name}
        </Text>
      </View>
    </View>
  );
}

/**
 * `flexShrink` on the texts makes a long name wrap beside the icon instead of overflowing the leg.
 */
const styles = StyleSheet.create({
  row: {
    flexDirection: "row",
    alignItems: "center",
    gap: 8,
    minHeight: 64,
    padding: 12,
    borderRadius: RADIUS.control,
  },
  pressed: { opacity: 0.7 },
  leg: { flex: 1, flexDirection: "row", alignItems: "center", gap: 10 },
  texts: { flexShrink: 1 },
  amount: { fontFamily: "SpaceGrotesk_600", fontSize: 15, lineHeight: 20 },
  name: { fontFamily: "Manrope", fontSize: 12, lineHeight: 16 },
});
