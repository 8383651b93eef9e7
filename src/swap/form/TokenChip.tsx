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
  /** A small word behind the label. */
  tag?: string;
  /** Opens the choice. Without it the token is the only one. */
  onPress?: () => void;
  /** What is chosen here, for a screen reader. */
  name?: string;
  /** Beside other things in a row it leaves them their part. */
  maxWidth?: DimensionValue;
};

/** The token beside an amount. */
export function TokenChip({ icon, label, tag, onPress, name, maxWidth = "60%" }: Props) {
  const { colorScheme } = useColorMode();
  const content = (
    <>
      {icon}
      <FittedText variant="body" style={{ color: colorScheme.lightestGray }}>
        {label}
        {/* In the same text: so it is read as a word of its own. */}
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
      // Holds all that is seen: people press by saying it.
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
