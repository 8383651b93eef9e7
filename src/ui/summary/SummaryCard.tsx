import type { ReactElement, ReactNode } from "react";
import { StyleSheet, View, type StyleProp, type ViewStyle } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { LinedRows } from "../layout/LinedRows";
import { RADIUS } from "../measures/measures";
import { Text } from "../text/Text";
import { summaryColors } from "./summaryColors";

type Props = {
  label?: string;
  headerRight?: ReactElement;
  style?: StyleProp<ViewStyle>;
  children?: ReactNode;
};

/** Rows on a card, with hairlines between them. */
export function SummaryCard({ label, headerRight, style, children }: Props) {
  const { ground, line, faint } = summaryColors[useColorMode().colorMode];
  return (
    <View style={[styles.card, { backgroundColor: ground, borderColor: line }, style]}>
      {(label || headerRight) && (
        <View style={styles.header}>
          <Text style={[styles.label, { color: faint }]}>{label}</Text>
          {headerRight}
        </View>
      )}
      <LinedRows lineStyle={{ backgroundColor: line }}>{children}</LinedRows>
    </View>
  );
}

const styles = StyleSheet.create({
  card: { paddingHorizontal: 16, paddingVertical: 8, borderWidth: 1, borderRadius: RADIUS.card },
  header: {
    flexDirection: "row",
    alignItems: "center",
    justifyContent: "space-between",
    gap: 12,
    paddingVertical: 6,
  },
  label: {
    flexShrink: 1,
    fontFamily: "Manrope_600",
    fontSize: 11,
    lineHeight: 16,
    letterSpacing: 0.4,
    textTransform: "uppercase",
  },
});
