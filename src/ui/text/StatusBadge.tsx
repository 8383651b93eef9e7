import { StyleSheet, type TextProps } from "react-native";
import { Text } from "./Text";

type Props = TextProps & {
  color: string;
  backgroundColor?: string;
  /** For rows of a list. */
  isSmall?: boolean;
};

/** A status in a word or two. */
export const StatusBadge = ({ color, backgroundColor, isSmall = false, style, ...rest }: Props) => (
  <Text
    {...rest}
    style={[styles.badge, isSmall && styles.small, { color, backgroundColor }, style]}
  />
);

const styles = StyleSheet.create({
  badge: {
    flexShrink: 0,
    maxWidth: "100%",
    paddingVertical: 4,
    paddingHorizontal: 10,
    overflow: "hidden",
    borderRadius: 12,
    fontFamily: "Manrope_600",
    fontSize: 12,
    lineHeight: 16,
  },
  small: { paddingVertical: 2, paddingHorizontal: 8, borderRadius: 8, fontSize: 11 },
});
