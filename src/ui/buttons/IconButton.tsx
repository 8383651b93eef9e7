import { isValidElement, type ComponentType, type ReactNode } from "react";
import {
  Pressable,
  StyleSheet,
  type PressableProps,
  type StyleProp,
  type TextStyle,
  type ViewStyle,
} from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { AppColors } from "@/base/theme/palette";
import { RADIUS, TOUCH_SIZE } from "../measures/measures";
import { FittedText } from "../text/FittedText";
import { BUTTON_COLORS, type ButtonColor } from "./buttonColors";

type Icon = ComponentType<{ color: string }>;

type Props = Omit<PressableProps, "children" | "style" | "disabled"> & {
  IconLeft?: Icon;
  IconRight?: Icon;
  color?: ButtonColor;
  children?: ReactNode;
  disabled?: boolean;
  style?: StyleProp<ViewStyle>;
  textStyle?: StyleProp<TextStyle>;
};

/** A button with an icon beside its caption. */
export function IconButton({
  IconLeft,
  IconRight,
  color = "primary",
  children,
  disabled = false,
  style,
  textStyle,
  ...rest
}: Props) {
  const { colorMode, colorScheme } = useColorMode();
  const { background, caption } = BUTTON_COLORS[color];
  const onPage = colorMode === "light" ? AppColors.background : AppColors.white;
  const iconColor = disabled ? colorScheme.darkGray : (caption ?? colorScheme.text);
  return (
    <Pressable
      role="button"
      {...rest}
      disabled={disabled}
      style={({ pressed }) => [
        styles.button,
        { backgroundColor: background && colorScheme[background] },
        style,
        pressed && styles.pressed,
      ]}
    >
      {IconLeft && <IconLeft color={iconColor} />}
      {isValidElement(children) ? (
        children
      ) : (
        <FittedText
          align="center"
          style={[styles.caption, { color: caption ?? onPage }, textStyle]}
        >
          {children}
        </FittedText>
      )}
      {IconRight && <IconRight color={iconColor} />}
    </Pressable>
  );
}

const styles = StyleSheet.create({
  button: {
    flexDirection: "row",
    alignItems: "center",
    justifyContent: "center",
    gap: 6,
    minHeight: TOUCH_SIZE,
    paddingHorizontal: 8,
    paddingVertical: 12,
    borderRadius: RADIUS.control,
  },
  caption: { fontFamily: "Manrope_500", fontSize: 16, lineHeight: 20 },
  pressed: { opacity: 0.6 },
});
