import { Pressable, type PressableProps, StyleSheet } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { pressOnSpace } from "../keyboard/pressOnSpace";
import { TOUCH_SIZE } from "../measures/measures";
import { Text } from "../text/Text";

type Props = Pick<PressableProps, "onLayout"> & {
  isOn: boolean;
  onPress: () => void;
  children: string;
};

/** One of the filters above a list. Only one of them is on at a time. */
export function FilterChip({ isOn, onPress, onLayout, children }: Props) {
  const { colorScheme } = useColorMode();
  return (
    <Pressable
      role="radio"
      aria-checked={isOn}
      onPress={onPress}
      {...pressOnSpace(onPress)}
      onLayout={onLayout}
      style={({ pressed }) => [styles.touch, pressed && styles.pressed]}
    >
      <Text
        style={[
          styles.chip,
          isOn
            ? { borderColor: colorScheme.primary, color: colorScheme.lightBlue }
            : { borderColor: colorScheme.inputBorder },
        ]}
      >
        {children}
      </Text>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  touch: { minHeight: TOUCH_SIZE, justifyContent: "center", borderRadius: 16 },
  chip: {
    paddingHorizontal: 12,
    paddingVertical: 5,
    borderWidth: 1,
    borderRadius: 16,
    fontFamily: "Manrope_600",
    fontSize: 13,
    lineHeight: 20,
  },
  pressed: { opacity: 0.6 },
});
