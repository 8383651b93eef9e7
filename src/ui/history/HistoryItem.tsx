/*
 * Renders a transaction as a pressable row: a status icon, then the title and amount on one line
 * and the shortened transaction ID and unit on the next. The status picks the icon and the default
 * colors, while `isZero` and `isFailed` change only the look of the amount. The row reads the
 * hidden-balances preference and the window width itself, so it follows changes to them without
 * new props.
 */
import { Pressable, StyleSheet, useWindowDimensions, View } from "react-native";
import { truncateWalletAddress } from "@/base/addresses/addresses";
import { THRESHOLD_WIDTH_DEVICE } from "@/base/config/constants";
import { useColorMode } from "@/base/settings/useColorMode";
import { SCREEN_PADDING } from "../measures/measures";
import { maskValue } from "../preferences/maskValue";
import { useUIPreferencesStore } from "../preferences/useUIPreferencesStore";
import { FittedText } from "../text/FittedText";
import { Text } from "../text/Text";
import { StatusIcon } from "./StatusIcon";
import { TRANSACTION_COLOR, type TransactionStatus } from "./transactionStatus";

type Props = {
  status: TransactionStatus;
  title: string;
  /** With its sign. Masked if the user hides balances. */
  amount: string;
  /**
   * Stays visible when balances are hidden, since only the amount is masked.
   */
  unit: string;
  /**
   * The full ID. It's shortened here, for display only.
   */
  txId: string;
  /** Overrides the color of the status. */
  titleColor?: string;
  /** Shows the amount in gray. */
  isZero?: boolean;
  /** Nothing was transferred, so the amount is struck out. */
  isFailed?: boolean;
  /**
   * Receives the press event, not the transaction, so the caller has to bind the right one.
   */
  onPress: () => void;
};

/** One transaction of a history. */
export function HistoryItem({
  status,
  title,
  titleColor,
  amount,
  unit,
  txId,
  isZero = false,
  isFailed = false,
  onPress,
}: Props) {
  const { colorMode, colorScheme } = useColorMode();
  const isHidden = useUIPreferencesStore((state) => state.hideBalances);
  // A width equal to the threshold counts as wide. Resizing the window updates this.
  const isNarrow = useWindowDimensions().width < THRESHOLD_WIDTH_DEVICE;
  // The title and the amount are colored separately. With `isFailed`, the title keeps the color of
  // its status (or `titleColor`), while the amount takes the `ZERO` color and is struck out.
  const colors = TRANSACTION_COLOR[colorMode];
  // On a narrow phone, the transaction ID and the token's name both get smaller, since they share a line.
  const narrow = isNarrow && styles.narrow;
  // `narrow` is set on the outer and the nested text, because `mono` has its own font size of 12,
  // which would otherwise win over the inherited 10.5.
  return (
    <Pressable
      role="button"
      onPress={onPress}
      style={({ pressed }) => [styles.row, pressed && styles.pressed]}
    >
      <StatusIcon status={status} />
      <View style={styles.texts}>
        <View style={styles.line}>
          <Text numberOfLines={1} style={[styles.title, { color: titleColor ?? colors[status] }]}>
            {title}
          </Text>
          <View style={styles.end}>
            <FittedText
              style={[
                styles.title,
                { color: colors[isZero || isFailed ? "ZERO" : status] },
                isFailed && styles.struckOut,
              ]}
            >
              {maskValue(amount, isHidden)}
            </FittedText>
          </View>
        </View>
        <View style={styles.line}>
          <FittedText style={[styles.id, narrow]}>
            TXID:{" "}
            <Text style={[styles.mono, narrow]}>
              {truncateWalletAddress(txId, isNarrow ? 8 : 12)}
            </Text>
          </FittedText>
          <Text
            numberOfLines={1}
            style={[styles.mono, styles.unit, narrow, { color: colorScheme.text }]}
          >
            {unit}
          </Text>
        </View>
      </View>
    </Pressable>
  );
}

/**
 * In the style arrays, `narrow` must come after `id` and `mono`, since the last font size wins.
 * The automatic left margins keep the amount and the unit at the right edge, even when they wrap
 * onto a line of their own.
 */
const styles = StyleSheet.create({
  row: {
    flexDirection: "row",
    alignItems: "center",
    gap: 12,
    minHeight: 64,
    paddingVertical: 10,
    paddingHorizontal: SCREEN_PADDING,
  },
  pressed: { opacity: 0.2 },
  texts: { flex: 1, gap: 2 },
  // What doesn't fit on the line goes below it.
  line: { flexDirection: "row", flexWrap: "wrap", alignItems: "center", columnGap: 12 },
  title: { flexShrink: 1, fontFamily: "SpaceGrotesk_500", fontSize: 15, lineHeight: 20 },
  end: { flexShrink: 1, maxWidth: "100%", marginLeft: "auto" },
  struckOut: { textDecorationLine: "line-through" },
  id: { fontFamily: "Manrope_500", fontSize: 12, lineHeight: 18 },
  unit: { flexShrink: 1, marginLeft: "auto" },
  narrow: { fontSize: 10.5, letterSpacing: -0.2 },
  mono: { fontFamily: "IBMPlexMono", fontSize: 12, lineHeight: 18 },
});
