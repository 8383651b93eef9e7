import { Pressable, StyleSheet } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { LineIcon } from "@/ui/icons/LineIcon";
import { RADIUS, TOUCH_SIZE } from "@/ui/measures/measures";
import { Text } from "@/ui/text/Text";

type Props = {
  /** For screen readers, which don't connect the caption above with this field. */
  label: string;
  /** The current choice. If undefined, the placeholder is shown. */
  text: string | undefined;
  placeholder: string;
  onPress: () => void;
  disabled?: boolean;
  /** Shows the current choice, but doesn't let the user change it. */
  readOnly?: boolean;
  /** For a field that shares its row with another one. */
  isNarrow?: boolean;
};

/** Looks like a text field, but opens a sheet when pressed. */
export function FieldBox({
  label,
  text,
  placeholder,
  onPress,
  disabled = false,
  readOnly = false,
  isNarrow = false,
}: Props) {
  const { colorMode, colorScheme } = useColorMode();
  const backgroundColor = colorMode === "dark" ? colorScheme.surface : colorScheme.background;
  return (
    <Pressable
      role="button"
      aria-label={`${label}, ${text ?? placeholder}`}
      disabled={disabled || readOnly}
      onPress={onPress}
      style={({ pressed }) => [
        styles.box,
        { backgroundColor, borderColor: colorScheme.inputBorder },
        !isNarrow && styles.wide,
        disabled && styles.disabled,
        pressed && styles.pressed,
      ]}
    >
      <Text
        numberOfLines={1}
        style={[
          styles.text,
          { color: text === undefined ? colorScheme.grayPrimary : colorScheme.lightestGray },
        ]}
      >
        {text ?? placeholder}
      </Text>
      {!readOnly && <LineIcon name="chevronDown" size={18} color={colorScheme.grayPrimary} />}
    </Pressable>
  );
}

const styles = StyleSheet.create({
  box: {
    flexDirection: "row",
    alignItems: "center",
    justifyContent: "space-between",
    gap: 8,
    minHeight: TOUCH_SIZE,
    paddingHorizontal: 12,
    borderWidth: 1,
    borderRadius: RADIUS.control,
  },
  wide: { alignSelf: "stretch" },
  text: { flexShrink: 1, fontFamily: "Manrope_500", fontSize: 14, lineHeight: 20 },
  disabled: { opacity: 0.4 },
  pressed: { opacity: 0.6 },
});
