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
  /** Shown instead of the value. */
  RenderRightIcon?: ReactElement;
  onPress: () => void;
};

/** For a switch that only shows its row's state: touch, keyboard, and screen readers skip it. */
export const MIRROR = { inert: true, "aria-hidden": true } as const;

/** Limits the title's size, so that a long word still fits beside a switch on a small phone. */
const MAX_FONT_SCALE = 1.5;

/** A row for a setting. Pressing it opens a list of choices or a screen, or toggles the switch at its end. */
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
  // A switch or an arrow stays beside the title, however long the title is.
  const endsInSign = accessibilityRole === "switch" || RenderRightIcon?.type === LineIcon;
  const faint = colorMode === "light" ? AppColorsLight.lightestGray : AppColors.contentTertiary;
  return (
    <Pressable
      accessibilityRole={accessibilityRole}
      {...accessibility}
      // Browsers only get the state from this property.
      aria-checked={accessibility.accessibilityState?.checked}
      {...(accessibilityRole === "switch" && pressOnSpace(onPress))}
      onPress={onPress}
      style={({ pressed }) => [styles.row, pressed && { backgroundColor: colorScheme.darkGray }]}
    >
      {RenderLeftIcon && <RenderLeftIcon size={32} />}
      <View style={[styles.sides, endsInSign && styles.inLine]}>
        <View style={styles.texts}>
          <Text maxFontSizeMultiplier={MAX_FONT_SCALE} style={[styles.title, strong]}>
            {title}
          </Text>
          {!!subtitle && <Text style={[styles.subtitle, { color: faint }]}>{subtitle}</Text>}
        </View>
        <View
          {...(accessibilityRole === "switch" && MIRROR)}
          style={[styles.right, endsInSign && styles.whole]}
        >
          {RenderRightIcon ?? (
            <>
              <Text style={[styles.value, strong]}>{currentValueText}</Text>
              <LineIcon name="chevronDown" size={16} color={colorScheme.lightestGray} />
            </>
          )}
        </View>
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
  // The value goes below the title if they don't both fit on one line.
  sides: { flex: 1, flexDirection: "row", flexWrap: "wrap", alignItems: "center", columnGap: 12 },
  inLine: { flexWrap: "nowrap" },
  whole: { flexShrink: 0 },
  texts: { flexShrink: 1, maxWidth: "100%", gap: 2 },
  title: { fontFamily: "SpaceGrotesk_500", fontSize: 16, lineHeight: 24 },
  subtitle: { fontFamily: "Manrope_500", fontSize: 12, lineHeight: 17 },
  right: {
    flexDirection: "row",
    alignItems: "center",
    justifyContent: "flex-end",
    flexShrink: 1,
    gap: 6,
    maxWidth: "100%",
    marginLeft: "auto",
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
  /** For the view around a `Switch` at the end of a row. The row handles the touch. */
  switchWrapper: { height: 24, justifyContent: "center", pointerEvents: "none" },
  icon: { width: 32, height: 32 },
});
