import type { ReactNode } from "react";
import { Pressable, StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { pressOnSpace } from "@/ui/keyboard/pressOnSpace";
import { RADIUS } from "@/ui/measures/measures";
import { Text } from "@/ui/text/Text";

type Props = {
  icon: ReactNode;
  title: string;
  subtitle?: string;
  balanceText?: string;
  /** Shown instead of the balance. */
  right?: ReactNode;
  selected: boolean;
  disabled?: boolean;
  onPress: () => void;
};

/** A token that the user can choose in a `ChoiceSheet`. */
export function AssetOptionRow({
  icon,
  title,
  subtitle,
  balanceText,
  right,
  selected,
  disabled = false,
  onPress,
}: Props) {
  const { colorScheme } = useColorMode();
  const strong = [styles.title, { color: colorScheme.lightestGray }];
  return (
    <Pressable
      role="radio"
      aria-checked={selected}
      disabled={disabled}
      onPress={onPress}
      {...(!disabled && pressOnSpace(onPress))}
      style={({ pressed }) => [
        styles.row,
        { borderColor: selected ? colorScheme.primary : colorScheme.darkerGray },
        selected && styles.selected,
        pressed && styles.pressed,
        disabled && styles.disabled,
      ]}
    >
      {icon}
      <View style={styles.names}>
        <Text variant="body" style={strong}>
          {title}
        </Text>
        {!!subtitle && (
          <Text variant="body" style={[styles.subtitle, { color: colorScheme.text }]}>
            {subtitle}
          </Text>
        )}
      </View>
      {right ??
        (!!balanceText && (
          <Text variant="body" style={strong}>
            {balanceText}
          </Text>
        ))}
    </Pressable>
  );
}

const styles = StyleSheet.create({
  row: {
    flexDirection: "row",
    alignItems: "center",
    gap: 12,
    minHeight: 60,
    paddingHorizontal: 14,
    paddingVertical: 10,
    borderWidth: 1,
    borderRadius: RADIUS.control,
  },
  selected: { backgroundColor: "rgba(20, 108, 255, 0.08)" },
  pressed: { opacity: 0.7 },
  disabled: { opacity: 0.45 },
  names: { flex: 1, gap: 2 },
  title: { fontFamily: "Manrope_600", fontSize: 14, lineHeight: 20 },
  subtitle: { fontSize: 12, lineHeight: 16 },
});
