/*
 * Draws a row of pressable cards from a list of actions, each with an icon and a caption over a
 * gradient. The colour mode picks the gradient, text and icon colours from a table built once at
 * load, while the border follows the current colour scheme. The row keeps no state: a press goes
 * straight to the action's own `onPress`.
 */
import { Pressable, StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { AppColors, AppColorsLight } from "@/base/theme/palette";
import { GradientFill } from "../gradient/GradientFill";
import { LineIcon, type LineIconName } from "../icons/LineIcon";
import { RADIUS } from "../measures/measures";
import { Caption } from "../text/Caption";

export type HomeAction = {
  /**
   * React tells the cards apart by this, so it must be unique within a row.
   */
  key: string;
  label: string;
  icon: LineIconName;
  onPress: () => void;
  /**
   * Left out, it counts as false. When true, the card fades and takes no press.
   */
  disabled?: boolean;
};

export const HOME_ACTION_GRADIENT_DARK = [AppColors.bgTertiary, AppColors.surface] as const;
export const HOME_ACTION_GRADIENT_LIGHT = [
  AppColorsLight.bgPrimary,
  AppColorsLight.darkGray,
] as const;

const COLORS = {
  dark: { ground: HOME_ACTION_GRADIENT_DARK, text: AppColors.white, icon: AppColors.lightBlue },
  light: {
    ground: HOME_ACTION_GRADIENT_LIGHT,
    text: AppColorsLight.lightestGray,
    icon: AppColorsLight.primary,
  },
};

/** The actions on a tab's home, as cards of equal width. */
export function HomeActionRow({ actions }: { actions: readonly HomeAction[] }) {
  const { colorMode, colorScheme } = useColorMode();
  const { ground, text, icon: iconColor } = COLORS[colorMode];
  return (
    <View style={styles.row}>
      {actions.map(({ key, label, icon, onPress, disabled = false }) => (
        <Pressable
          key={key}
          role="button"
          disabled={disabled}
          onPress={onPress}
          style={({ pressed }) => [
            styles.card,
            { borderColor: colorScheme.borderSubtle },
            disabled && styles.disabled,
            pressed && styles.pressed,
          ]}
        >
          <GradientFill colors={ground} />
          {/* Without a view of its own, the icon would be under the gradient in browsers. */}
          <View>
            <LineIcon name={icon} size={24} color={iconColor} />
          </View>
          <Caption style={[styles.label, { color: text }]}>{label}</Caption>
        </Pressable>
      ))}
    </View>
  );
}

/**
 * With a basis of 0 and equal growth, the label's length doesn't affect a card's width: three
 * cards in a row 324 wide share what two gaps of 12 leave, 100 each.
 */
const styles = StyleSheet.create({
  row: { flexDirection: "row", gap: 12 },
  card: {
    flexGrow: 1,
    flexShrink: 1,
    flexBasis: 0,
    minWidth: 0,
    minHeight: 72,
    alignItems: "center",
    justifyContent: "center",
    gap: 6,
    paddingVertical: 12,
    paddingHorizontal: 8,
    overflow: "hidden",
    borderWidth: 1,
    borderRadius: RADIUS.card,
  },
  disabled: { opacity: 0.4 },
  pressed: { opacity: 0.6 },
  label: {
    fontFamily: "SpaceGrotesk_500",
    fontSize: 14,
    lineHeight: 18,
    textAlign: "center",
  },
});
