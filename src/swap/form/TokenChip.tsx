import type { ReactNode } from "react";
import { Pressable, StyleSheet, View, type DimensionValue } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { LineIcon } from "@/ui/icons/LineIcon";
import { TOUCH_SIZE } from "@/ui/measures/measures";
import { FittedText } from "@/ui/text/FittedText";
import { Text } from "@/ui/text/Text";

type Props = {
  icon: ReactNode;
  label: string;
  /** Small text after the label. */
  tag?: string;
  /** Lets the user choose another token. Leave it out if there's no choice. */
  onPress?: () => void;
  /** What the user chooses here, for screen readers. */
  name?: string;
  /** Leaves room for what's next to the chip. */
  maxWidth?: DimensionValue;
};

/** The token next to an amount. */
export function TokenChip({ icon, label, tag, onPress, name, maxWidth = "60%" }: Props) {
  const { colorScheme } = useColorMode();
  const content = (
    <>
      {icon}
      <FittedText variant="body" style={{ color: colorScheme.lightestGray }}>
        {label}
        {/* Nested in the label's text, so that screen readers announce it as a separate word. */}
        {!!tag && <Text style={[styles.tag, { color: colorScheme.text }]}> {tag}</Text>}
      </FittedText>
      {onPress && <LineIcon name="chevronDown" size={16} color={colorScheme.primary} />}
    </>
  );
  const chipStyle = [
    styles.chip,
    { maxWidth },
    { borderColor: onPress ? colorScheme.primary : colorScheme.darkGray },
  ];
  if (!onPress) return <View style={chipStyle}>{content}</View>;
  return (
    <Pressable
      role="button"
      // Has to contain all of the visible text, since people who use voice control say what they see.
      aria-label={name && [`${name}: ${label}`, tag].filter(Boolean).join(" ")}
      onPress={onPress}
      style={({ pressed }) => [chipStyle, styles.open, pressed && styles.pressed]}
    >
      {content}
    </Pressable>
  );
}

const styles = StyleSheet.create({
  chip: {
    flexShrink: 0,
    flexDirection: "row",
    alignItems: "center",
    gap: 6,
    minHeight: TOUCH_SIZE,
    paddingHorizontal: 10,
    borderWidth: 1,
    borderRadius: TOUCH_SIZE / 2,
  },
  open: { backgroundColor: "rgba(20, 108, 255, 0.08)" },
  tag: { fontFamily: "Manrope_600", fontSize: 10, lineHeight: 14 },
  pressed: { opacity: 0.7 },
});
