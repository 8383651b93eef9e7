import { useEffect, useState } from "react";
import { Animated, Pressable, StyleSheet, View, type ViewStyle } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { AppColors, AppColorsLight } from "@/base/theme/palette";
import { pressOnSpace } from "../keyboard/pressOnSpace";
import { TOUCH_SIZE } from "../measures/measures";
import { nativeDriver } from "../motion/nativeDriver";

type Props = {
  toggle: boolean;
  /** Requests the other state. The switch only moves once `toggle` changes. */
  setToggle: (toggle: boolean) => void;
  accessibilityLabel?: string;
  disabled?: boolean;
};

const COLORS = {
  dark: { on: AppColors.primary, off: AppColors.contentTertiary, knob: AppColors.white },
  light: { on: AppColorsLight.primary, off: AppColorsLight.grayPrimary, knob: "#FFFFFF" },
};

const offsetOf = (toggle: boolean) => (toggle ? 22 : 2);

export function Switch({ toggle, setToggle, accessibilityLabel, disabled = false }: Props) {
  const { colorMode } = useColorMode();
  const colors = COLORS[colorMode];
  const [translateX] = useState(() => new Animated.Value(offsetOf(toggle)));
  useEffect(() => {
    const move = Animated.timing(translateX, {
      toValue: offsetOf(toggle),
      duration: 300,
      useNativeDriver: nativeDriver,
    });
    move.start();
    return () => move.stop();
  }, [toggle, translateX]);
  const press = () => {
    if (!disabled) setToggle(!toggle);
  };
  return (
    <Pressable
      role="switch"
      aria-label={accessibilityLabel}
      aria-checked={toggle}
      disabled={disabled}
      onPress={press}
      {...pressOnSpace(press)}
      style={[styles.target, disabled && styles.disabled]}
    >
      <View style={[styles.track, { backgroundColor: toggle ? colors.on : colors.off }]}>
        <Animated.View
          style={[styles.knob, { backgroundColor: colors.knob, transform: [{ translateX }] }]}
        />
      </View>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  target: { width: TOUCH_SIZE, height: TOUCH_SIZE, justifyContent: "center" },
  disabled: { opacity: 0.5 },
  track: {
    width: 44,
    height: 24,
    borderRadius: 16,
    justifyContent: "center",
    // High contrast in Windows would remove the background colors, which are all there is to see.
    forcedColorAdjust: "none",
  } as ViewStyle,
  knob: { width: 20, height: 20, borderRadius: 10 },
});
