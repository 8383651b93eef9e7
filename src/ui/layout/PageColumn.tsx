import type { ReactNode } from "react";
import { StyleSheet, View } from "react-native";
import { AppColors, AppColorsLight, type ColorMode } from "@/base/theme/palette";
import { PAGE_COLUMN } from "../measures/measures";
import { marginWheelProps } from "./marginWheelProps";

type Props = { colorMode: ColorMode; children: ReactNode };

/** What all screens stand in: the window of a phone, a column in the middle of a larger one. */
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
