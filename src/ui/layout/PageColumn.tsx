import type { ReactNode } from "react";
import { StyleSheet, View } from "react-native";
import { AppColors, AppColorsLight, type ColorMode } from "@/base/theme/palette";
import { PAGE_COLUMN } from "../measures/measures";
import { marginWheelProps } from "./marginWheelProps";

type Props = { colorMode: ColorMode; children: ReactNode };

/** Holds every screen: the full window on a phone, a column in the middle of a larger window. */
export const PageColumn = ({ colorMode, children }: Props) => (
  <View {...marginWheelProps} style={[styles.window, { backgroundColor: BACKDROP[colorMode] }]}>
    <View role="main" style={styles.column}>
      {children}
    </View>
  </View>
);

const BACKDROP = { dark: AppColors.surface, light: AppColorsLight.darkGray };

const styles = StyleSheet.create({
  window: { flex: 1 },
  column: { flex: 1, ...PAGE_COLUMN, overflow: "hidden" },
});
