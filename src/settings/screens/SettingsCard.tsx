/*
 * Puts a rounded frame around its children and lets `LinedRows` separate them with lines in the
 * color of the frame's border.
 */
import type { ReactNode } from "react";
import { StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { LinedRows } from "@/ui/layout/LinedRows";
import { RADIUS } from "@/ui/measures/measures";

/** Settings rows in one frame, with lines between them. */
export function SettingsCard({ children }: { children: ReactNode }) {
  const { colorScheme } = useColorMode();
  return (
    <View
      style={[
        styles.card,
        { backgroundColor: colorScheme.darkestGray, borderColor: colorScheme.modalDivider },
      ]}
    >
      <LinedRows lineStyle={{ backgroundColor: colorScheme.modalDivider }}>{children}</LinedRows>
    </View>
  );
}

/**
 * Hidden overflow clips the rows to the rounded corners, so a row's background can't stick out.
 */
const styles = StyleSheet.create({
  card: { borderWidth: 1, borderRadius: RADIUS.card, overflow: "hidden" },
});
