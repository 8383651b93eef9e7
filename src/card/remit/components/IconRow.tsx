/*
 * Lays out one row with an icon on the left, in the color scheme's primary gray, and any children
 * beside it.
 */
import type { ReactNode } from "react";
import { StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { LineIcon, type LineIconName } from "@/ui/icons/LineIcon";

export function IconRow({ icon, children }: { icon: LineIconName; children: ReactNode }) {
  const { colorScheme } = useColorMode();
  return (
    <View style={styles.row}>
      <LineIcon name={icon} size={18} color={colorScheme.grayPrimary} />
      <View style={styles.content}>{children}</View>
    </View>
  );
}

/**
 * `flex: 1` gives the children the width that the icon leaves. `minWidth: 0` lets them shrink
 * below their natural width instead of overflowing.
 */
const styles = StyleSheet.create({
  row: { flexDirection: "row", alignItems: "center", gap: 10 },
  content: { flex: 1, minWidth: 0 },
});
