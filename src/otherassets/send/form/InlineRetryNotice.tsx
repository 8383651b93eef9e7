/*
 * Turns a message into a button that dims while pressed and calls the given handler.
 */
import { Pressable, type StyleProp, StyleSheet, type TextStyle } from "react-native";
import { TOUCH_SIZE } from "@/ui/measures/measures";
import { Text } from "@/ui/text/Text";

type Props = { message: string; onPress: () => void; textStyle?: StyleProp<TextStyle> };

/** Says what couldn't be loaded. Pressing it tries again. */
export const InlineRetryNotice = ({ message, onPress, textStyle }: Props) => (
  <Pressable
    role="button"
    aria-label={message}
    onPress={onPress}
    style={({ pressed }) => [styles.touch, pressed && styles.pressed]}
  >
    <Text style={textStyle}>{message}</Text>
  </Pressable>
);

/**
 * The minimum height keeps a short line of text easy to hit, and longer messages can still grow
 * beyond it.
 */
const styles = StyleSheet.create({
  touch: { minHeight: TOUCH_SIZE, justifyContent: "center" },
  pressed: { opacity: 0.6 },
});
