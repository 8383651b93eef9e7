import { useState } from "react";
import { Animated, Pressable, StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { AppColors } from "@/base/theme/palette";
import { LineIcon } from "@/ui/icons/LineIcon";
import { TOUCH_SIZE } from "@/ui/measures/measures";
import { nativeDriver } from "@/ui/motion/nativeDriver";

type Props = { label: string; onPress: () => void; disabled?: boolean };

const TURN_MS = 250;

/** Sits on the edge between two `AmountCard`s. Its icon makes half a turn with each press. */
export function FlipButton({ label, onPress, disabled = false }: Props) {
  const { colorScheme } = useColorMode();
  const [turns, setTurns] = useState(0);
  const [rotation] = useState(() => new Animated.Value(0));
  const press = () => {
    setTurns(turns + 1);
    Animated.timing(rotation, {
      toValue: turns + 1,
      duration: TURN_MS,
      useNativeDriver: nativeDriver,
    }).start();
    onPress();
  };
  const rotate = rotation.interpolate({ inputRange: [0, 1], outputRange: ["0deg", "180deg"] });
  return (
    <View style={styles.join}>
      <Pressable
        role="button"
        aria-label={label}
        disabled={disabled}
        onPress={press}
        style={({ pressed }) => [
          styles.button,
          {
            backgroundColor: disabled ? colorScheme.darkerGray : colorScheme.primary,
            borderColor: colorScheme.background,
          },
          pressed && styles.pressed,
        ]}
      >
        <Animated.View style={{ transform: [{ rotate }] }}>
          <LineIcon
            name="swapVertical"
            size={20}
            color={disabled ? colorScheme.grayPrimary : AppColors.white}
          />
        </Animated.View>
      </Pressable>
    </View>
  );
}

const styles = StyleSheet.create({
  join: { zIndex: 1, height: 4, alignItems: "center", justifyContent: "center" },
  button: {
    width: TOUCH_SIZE,
    height: TOUCH_SIZE,
    alignItems: "center",
    justifyContent: "center",
    borderWidth: 4,
    borderRadius: TOUCH_SIZE / 2,
  },
  pressed: { opacity: 0.8 },
});
