import type { ComponentType, ReactElement } from "react";
import { Pressable, StyleSheet, View, type PressableProps } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { AppColors, AppColorsLight } from "@/base/theme/palette";
import { LineIcon } from "../icons/LineIcon";
import { pressOnSpace } from "../keyboard/pressOnSpace";
import { Text } from "../text/Text";

type Props = Pick<
  PressableProps,
  "accessibilityRole" | "accessibilityState" | "accessibilityHint"
> & {
  RenderLeftIcon?: ComponentType<{ size: number }>;
  title: string;
  subtitle?: string;
  currentValueText?: string;
  /** In place of the value. */
  RenderRightIcon?: ReactElement;
  onPress: () => void;
};

/** A row of the settings: it opens a choice or a screen, or the whole of it works the switch at its end. */
export function SelectModalTriggerButtonButton({
  RenderLeftIcon,
  title,
  subtitle,
  currentValueText,
  RenderRightIcon,
  onPress,
  accessibilityRole = "button",
  ...accessibility
}: Props) {
  const { colorMode, colorScheme } = useColorMode();
  const strong = { color: colorScheme.lightestGray };
  const faint = colorMode === "light" ? AppColorsLight.lightestGray : AppColors.contentTertiary;
  return (
    <Pressable
      accessibilityRole={accessibilityRole}
      {...accessibility}
      // The browser knows the state by this name only.
      aria-checked={accessibility.accessibilityState?.checked}
      {...(accessibilityRole === "switch" && pressOnSpace(onPress))}
      onPress={onPress}
      style={({ pressed }) => [styles.row, pressed && { backgroundColor: colorScheme.darkGray }]}
    >
      {RenderLeftIcon && <RenderLeftIcon size={32} />}
      <View style={styles.texts}>
        <Text style={[styles.title, strong]}>{title}</Text>
        {!!subtitle && <Text style={[styles.subtitle, { color: faint }]}>{subtitle}</Text>}
      </View>
      <View style={styles.right}>
        {RenderRightIcon ?? (
          <>
            <Text style={[styles.value, strong]}>{currentValueText}</Text>
            <LineIcon name="chevronDown" size={16} color={colorScheme.lightestGray} />
          </>
        )}
      </View>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  row: {
    flexDirection: "row",
    alignItems: "center",
    gap: 12,
    paddingVertical: 14,
    paddingHorizontal: 16,
  },
  texts: { flex: 1, minWidth: 112, gap: 2 },
  title: { fontFamily: "SpaceGrotesk_500", fontSize: 16, lineHeight: 24 },
  subtitle: { fontFamily: "Manrope_500", fontSize: 12, lineHeight: 17 },
  right: {
    flexDirection: "row",
    alignItems: "center",
    justifyContent: "flex-end",
    flexShrink: 1,
    gap: 6,
    maxWidth: "56%",
  },
  value: {
    flexShrink: 1,
    fontFamily: "SpaceGrotesk_300",
    fontSize: 14,
    lineHeight: 18,
    textAlign: "right",
  },
});

export const selectModalTriggerButtonStyle = StyleSheet.create({
  /** Around a `Switch` at the end of a row; the row takes the touch. */
  switchWrapper: { height: 24, justifyContent: "center", pointerEvents: "none" },
  icon: { width: 32, height: 32 },
});
