/*
 * Draws a centered action in the error color below a dividing line, with an optional note
 * underneath. The note lies outside the pressable, so a press on it does nothing.
 */
import { Pressable, StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { LineIcon, type LineIconName } from "@/ui/icons/LineIcon";
import { RADIUS, TOUCH_SIZE } from "@/ui/measures/measures";
import { Text } from "@/ui/text/Text";
import { useErrorColor } from "@/ui/text/useErrorColor";

type Props = { icon: LineIconName; label: string; note?: string; onPress: () => void };

export function SettingsDangerRow({ icon, label, note, onPress }: Props) {
  const { colorScheme } = useColorMode();
  // While the row is pressed, `1F` is appended to this color as its alpha, 31 of 255 or about 12%.
  // That works only with a six-digit hex color: `#FF0000` becomes `#FF00001F`.
  const red = useErrorColor();
  // `!!note` turns an empty note into `false`, since a bare string inside a View is an error in
  // React Native.
  return (
    <View style={[styles.part, { borderTopColor: colorScheme.modalDivider }]}>
      <Pressable
        role="button"
        aria-label={label}
        onPress={onPress}
        style={({ pressed }) => [styles.row, pressed && { backgroundColor: `${red}1F` }]}
      >
        <LineIcon name={icon} size={17} color={red} />
        <Text numberOfLines={1} style={[styles.label, { color: red }]}>
          {label}
        </Text>
      </Pressable>
      {!!note && (
        <Text variant="caption" style={styles.note}>
          {note}
        </Text>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  part: { marginTop: 16, paddingTop: 8, borderTopWidth: StyleSheet.hairlineWidth, gap: 2 },
  row: {
    flexDirection: "row",
    alignItems: "center",
    justifyContent: "center",
    gap: 8,
    minHeight: TOUCH_SIZE,
    borderRadius: RADIUS.control,
  },
  label: { fontFamily: "Manrope_600", fontSize: 15, lineHeight: 20 },
  note: { textAlign: "center" },
});
