import { Pressable, StyleSheet, View, type StyleProp, type ViewStyle } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { AppColors } from "@/base/theme/palette";
import { pressOnSpace } from "../keyboard/pressOnSpace";
import { TOUCH_SIZE } from "../measures/measures";
import { Text } from "../text/Text";

type Props = {
  label?: string;
  checked?: boolean;
  onPress: () => void;
  style?: StyleProp<ViewStyle>;
  contentContainerStyle?: StyleProp<ViewStyle>;
};

/** One of several choices. They belong in a view with the role "radiogroup". */
export function RadioButton({
  label,
  checked = false,
  onPress,
  style,
  contentContainerStyle,
}: Props) {
  const { colorScheme } = useColorMode();
  return (
    <Pressable
      role="radio"
      aria-checked={checked}
      onPress={onPress}
      {...pressOnSpace(onPress)}
      style={({ pressed }) => [styles.target, style, pressed && styles.pressed]}
    >
      <View style={[styles.row, contentContainerStyle]}>
        <View style={[styles.mark, checked && styles.checked]} />
        {!!label && (
          <Text style={[styles.label, { color: colorScheme.lightestGray }]}>{label}</Text>
        )}
      </View>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  target: { minHeight: TOUCH_SIZE, justifyContent: "center" },
  pressed: { opacity: 0.6 },
  row: { flexDirection: "row", alignItems: "center", gap: 12 },
  mark: {
    width: 20,
    height: 20,
    borderWidth: 1,
    borderRadius: 10,
    borderColor: AppColors.contentTertiary,
  },
  checked: { borderWidth: 5, borderColor: AppColors.primary, backgroundColor: AppColors.white },
  label: { flexShrink: 1, fontFamily: "Manrope_500", fontSize: 14, lineHeight: 20 },
});
