import type { ReactNode } from "react";
import { Pressable, StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { RADIUS, TOUCH_SIZE } from "@/ui/measures/measures";
import { summaryColors } from "@/ui/summary/summaryColors";
import { Text } from "@/ui/text/Text";

/** A trade's costs and addresses, as `InfoRow`s. */
export function InfoCard({ children }: { children: ReactNode }) {
  const { ground, line } = summaryColors[useColorMode().colorMode];
  return (
    <View style={[styles.card, { backgroundColor: ground, borderColor: line }]}>{children}</View>
  );
}

type RowProps = {
  label: string;
  labelSub?: string;
  /** Shown after the label. */
  labelAccessory?: ReactNode;
  onLabelPress?: () => void;
  value?: string;
  /** A smaller line under the value. */
  sub?: string;
  centered?: boolean;
  /** Has no line below it. */
  last?: boolean;
  /** Shown below the row, at full width. */
  note?: ReactNode;
  /** Replaces the value. */
  children?: ReactNode;
};

export function InfoRow({
  label,
  labelSub,
  labelAccessory,
  onLabelPress,
  value,
  sub,
  centered = false,
  last = false,
  note,
  children,
}: RowProps) {
  const { line, strong, text, faint } = summaryColors[useColorMode().colorMode];
  const caption = (
    <View style={styles.labelLine}>
      <Text style={[styles.label, { color: text }]}>{label}</Text>
      {labelAccessory}
    </View>
  );
  return (
    <View style={[styles.row, { borderBottomColor: line }, last && styles.last]}>
      <View style={[styles.main, centered && styles.centered]}>
        <View style={styles.labels}>
          {onLabelPress ? (
            <Pressable
              role="button"
              aria-label={label}
              onPress={onLabelPress}
              style={({ pressed }) => [styles.pressable, pressed && styles.pressed]}
            >
              {caption}
            </Pressable>
          ) : (
            caption
          )}
          {labelSub && <Text style={[styles.small, { color: faint }]}>{labelSub}</Text>}
        </View>
        <View style={styles.values}>
          {children ?? <Text style={[styles.value, { color: strong }]}>{value}</Text>}
          {!children && sub && (
            <Text style={[styles.small, styles.right, { color: faint }]}>{sub}</Text>
          )}
        </View>
      </View>
      {note}
    </View>
  );
}

/** Extends the touch area into the row's padding. */
const REACH = (TOUCH_SIZE - 20) / 2;

const styles = StyleSheet.create({
  card: { paddingHorizontal: 14, borderWidth: 1, borderRadius: RADIUS.dialog },
  row: { gap: 8, paddingVertical: 12, borderBottomWidth: StyleSheet.hairlineWidth },
  last: { borderBottomWidth: 0 },
  main: { flexDirection: "row", justifyContent: "space-between", gap: 12 },
  centered: { alignItems: "center" },
  labels: { flexShrink: 0, maxWidth: "55%", gap: 2 },
  labelLine: { flexDirection: "row", alignItems: "center", gap: 6 },
  label: { flexShrink: 1, fontFamily: "Manrope", fontSize: 13, lineHeight: 20 },
  pressable: { marginVertical: -REACH, paddingVertical: REACH },
  pressed: { opacity: 0.6 },
  values: { flexShrink: 1, minWidth: 0, alignItems: "flex-end" },
  value: {
    maxWidth: "100%",
    fontFamily: "Manrope_600",
    fontSize: 13.5,
    lineHeight: 20,
    textAlign: "right",
  },
  small: { fontFamily: "Manrope", fontSize: 11.5, lineHeight: 16 },
  right: { textAlign: "right" },
});
