import type { ReactNode } from "react";
import { Pressable, StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { LineIcon } from "@/ui/icons/LineIcon";
import { TOUCH_SIZE } from "@/ui/measures/measures";
import { Text } from "@/ui/text/Text";

type Props = {
  icon: ReactNode;
  label: string;
  /** Opens the choice. Without it the token is the only one. */
  onPress?: () => void;
  /** What is chosen here, for a screen reader. */
  name?: string;
};

/** The token beside an amount. */
export function TokenChip({ icon, label, onPress, name }: Props) {
  const { colorScheme } = useColorMode();
  const content = (
    <>
      {icon}
      <Text
        variant="body"
        numberOfLines={1}
        style={[styles.label, { color: colorScheme.lightestGray }]}
      >
        {label}
      </Text>
      {onPress && <LineIcon name="chevronDown" size={16} color={colorScheme.primary} />}
    </>
  );
  const look = [styles.chip, { borderColor: onPress ? colorScheme.primary : colorScheme.darkGray }];
  if (!onPress) return <View style={look}>{content}</View>;
  return (
    <Pressable
      role="button"
      aria-label={name && `${name}: ${label}`}
      onPress={onPress}
      style={({ pressed }) => [look, styles.open, pressed && styles.pressed]}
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
    maxWidth: "60%",
    paddingHorizontal: 10,
    borderWidth: 1,
    borderRadius: TOUCH_SIZE / 2,
  },
  open: { backgroundColor: "rgba(20, 108, 255, 0.08)" },
  label: { flexShrink: 1, fontFamily: "Manrope_600", fontSize: 13, lineHeight: 18 },
  pressed: { opacity: 0.7 },
});
