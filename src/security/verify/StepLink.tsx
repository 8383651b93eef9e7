/*
 * Draws underlined text as a link that has the role of a button and fades while it's pressed.
 */
import { Pressable, StyleSheet } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { TOUCH_SIZE } from "@/ui/measures/measures";
import { Text } from "@/ui/text/Text";

type Props = {
  children: string;
  onPress: () => void;
  /** For two links side by side. */
  small?: boolean;
};

/** A link to another way to complete the step. */
export function StepLink({ children, onPress, small = false }: Props) {
  const { colorScheme } = useColorMode();
  return (
    <Pressable
      role="button"
      onPress={onPress}
      style={({ pressed }) => [styles.link, pressed && styles.pressed]}
    >
      <Text
        variant={small ? "caption" : "body"}
        style={[styles.caption, { color: colorScheme.lightBlue }]}
      >
        {children}
      </Text>
    </Pressable>
  );
}

/**
 * `minHeight` keeps the touch area tall enough even for the small caption, and `flexShrink` lets a
 * long label wrap instead of pushing its neighbour out of the row.
 */
const styles = StyleSheet.create({
  link: { flexShrink: 1, minHeight: TOUCH_SIZE, justifyContent: "center" },
  caption: { textDecorationLine: "underline" },
  pressed: { opacity: 0.6 },
});
