import type { ReactNode } from "react";
import { StyleSheet, View, type StyleProp, type ViewStyle } from "react-native";
import { tradeCardStyle, useTradeTheme } from "./tradeTheme";
import { TradeText } from "./TradeText";

type Props = {
  title?: string;
  aside?: ReactNode;
  style?: StyleProp<ViewStyle>;
  children: ReactNode;
};

export function Card({ title, aside, style, children }: Props) {
  const { cardBg, borderColor } = useTradeTheme();
  const colors = { backgroundColor: cardBg, borderColor };
  return (
    <View style={[tradeCardStyle.card, styles.frame, colors, style]}>
      {(title || aside) && (
        <View style={styles.head}>
          <TradeText role="heading" variant="title" style={styles.title}>
            {title}
          </TradeText>
          {aside}
        </View>
      )}
      {children}
    </View>
  );
}

type RowProps = {
  label: string;
  value: string;
  tone?: "light" | "grey" | "primary" | "success";
  color?: string;
};

/** A label and its value. A long value moves to its own line. */
export const ValueRow = ({ label, value, tone, color }: RowProps) => (
  <View style={styles.row}>
    <TradeText tone="grey">{label}</TradeText>
    <TradeText tone={tone} style={[styles.value, !!color && { color }]}>
      {value}
    </TradeText>
  </View>
);

/** A short note on the text next to it. */
export function Badge({ children, color }: { children: string; color?: string }) {
  const { primary, primaryText } = useTradeTheme();
  return (
    <View style={[styles.badge, { backgroundColor: `${color ?? primary}26` }]}>
      <TradeText variant="caption" style={{ color: color ?? primaryText }}>
        {children}
      </TradeText>
    </View>
  );
}

const styles = StyleSheet.create({
  frame: { borderWidth: 1 },
  head: {
    flexDirection: "row",
    flexWrap: "wrap",
    alignItems: "center",
    justifyContent: "space-between",
    columnGap: 12,
  },
  title: { flexShrink: 1 },
  row: {
    flexDirection: "row",
    flexWrap: "wrap",
    justifyContent: "space-between",
    columnGap: 12,
    rowGap: 2,
  },
  value: { flexShrink: 1, maxWidth: "100%", textAlign: "right", marginLeft: "auto" },
  badge: { borderRadius: 6, paddingHorizontal: 8, paddingVertical: 3, maxWidth: "100%" },
});
