/*
 * Draws a bordered card and hands its children to `LinedRows`, which gets the line colour. The
 * colours follow the current colour mode.
 */
import type { ReactNode } from "react";
import { StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { LinedRows } from "@/ui/layout/LinedRows";
import { RADIUS } from "@/ui/measures/measures";
import { summaryColors } from "@/ui/summary/summaryColors";

/**
 * `hasError` affects only the card's border; the children have to show their own error.
 */
type Props = { hasError?: boolean; children: ReactNode };

/** A card in a send form, with lines between its parts. */
export function FormSection({ hasError = false, children }: Props) {
  const { colorMode, colorScheme } = useColorMode();
  const { ground, line } = summaryColors[colorMode];
  // The lines inside keep the normal colour even when the border turns red.
  const borderColor = hasError ? colorScheme.redPrimary : line;
  return (
    <View style={[styles.card, { backgroundColor: ground, borderColor }]}>
      <LinedRows lineStyle={{ backgroundColor: line }}>{children}</LinedRows>
    </View>
  );
}

const styles = StyleSheet.create({
  card: {
    paddingHorizontal: 16,
    paddingVertical: 14,
    gap: 14,
    borderWidth: 1,
    borderRadius: RADIUS.card,
  },
});
