import { useEffect, useState } from "react";
import { Animated, StyleSheet, View, type ViewStyle } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { AppColors, AppColorsLight } from "@/base/theme/palette";
import { nativeDriver } from "@/ui/motion/nativeDriver";

type Props = {
  hasValue: boolean;
  hasError: boolean;
  isVerified: boolean;
  isLastCell: boolean;
  /** The next digit goes into this cell. */
  isFocused: boolean;
};

const VERIFIED = "#4E7C19";
const PULSE_MS = 100;

/** Shows that a digit was entered, but not which one. */
export function PasscodeCell({ hasValue, hasError, isVerified, isLastCell, isFocused }: Props) {
  const { colorMode, colorScheme } = useColorMode();
  const [scale] = useState(() => new Animated.Value(1));
  const pulses = hasValue && !isLastCell;
  useEffect(() => {
    if (!pulses) return undefined;
    const legs = [1.4, 1].map((toValue) =>
      Animated.timing(scale, { toValue, duration: PULSE_MS, useNativeDriver: nativeDriver }),
    );
    const pulse = Animated.sequence(legs);
    pulse.start();
    return () => {
      pulse.stop();
      scale.setValue(1);
    };
  }, [pulses, scale]);

  const borderColor =
    (isVerified && VERIFIED) ||
    (hasError && colorScheme.redPrimary) ||
    (isFocused && colorScheme.primary) ||
    colorScheme.inputBorder;
  const backgroundColor = colorMode === "dark" ? AppColors.surface : AppColorsLight.background;
  return (
    <View style={[styles.cell, { borderColor, backgroundColor }]}>
      <Animated.View
        style={[
          styles.mark,
          hasValue
            ? { height: 8, backgroundColor: colorScheme.lightestGray }
            : { height: 1, backgroundColor: AppColors.placeholder },
          { transform: [{ scale }] },
        ]}
      />
    </View>
  );
}

export const CELL_SIZE = 44;

const styles = StyleSheet.create({
  cell: {
    width: CELL_SIZE,
    height: CELL_SIZE,
    alignItems: "center",
    justifyContent: "center",
    borderWidth: 1,
    borderRadius: 4,
    // High contrast in Windows would remove the digit's dot, which is only a background color.
    forcedColorAdjust: "none",
  } as ViewStyle,
  mark: { width: 8, borderRadius: 4 },
});
