import type { ReactNode } from "react";
import {
  Pressable,
  StyleSheet,
  type PressableProps,
  type StyleProp,
  type TextStyle,
  type ViewStyle,
} from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { RADIUS, TOUCH_SIZE } from "../measures/measures";
import { Caption } from "../text/Caption";
import { BUTTON_COLORS, ON_FADED_COLOR, type ButtonColor } from "./buttonColors";
import { LoadingIndicator } from "../loading/LoadingIndicator";

export type ButtonProps = Omit<PressableProps, "children" | "style" | "disabled"> & {
  color?: ButtonColor;
  children: ReactNode;
  disabled?: boolean;
  loading?: boolean;
  style?: StyleProp<ViewStyle>;
  textStyle?: StyleProp<TextStyle>;
};

/** The app-wide text button. */
export function Button({
  color = "primary",
  children,
  disabled = false,
  loading = false,
  style,
  textStyle,
  ...rest
}: ButtonProps) {
  const { colorMode, colorScheme } = useColorMode();
  const { background, caption } = BUTTON_COLORS[color];
  const captionColor = caption ?? colorScheme.lightestGray;
  const idle = disabled || loading;
  const backgroundColor = background && colorScheme[background];
  return (
    <Pressable
      role="button"
      // The spinner replaces the caption, which must still be the button's name.
      aria-label={loading && typeof children === "string" ? children : undefined}
      aria-busy={loading}
      // Marks the button that submits a form: Enter in the form's last field presses it.
      {...(color === "primary" && { dataSet: { main: "" } })}
      {...rest}
      disabled={idle}
      style={({ pressed }) => [
        styles.button,
        {
          backgroundColor: backgroundColor && idle ? `${backgroundColor}${FADED}` : backgroundColor,
        },
        style,
        pressed && styles.pressed,
      ]}
    >
      {loading ? (
        <LoadingIndicator size="small" color={colorScheme.lightestGray} testID="button-loading" />
      ) : (
        <Caption
          style={[
            styles.caption,
            { color: captionColor },
            textStyle,
            disabled && { color: caption ? ON_FADED_COLOR[colorMode] : colorScheme.text },
          ]}
        >
          {children}
        </Caption>
      )}
    </Pressable>
  );
}

/** Gives the background an opacity of 0.4. The caption doesn't fade: users should be able to read a disabled button. */
const FADED = "66";

const styles = StyleSheet.create({
  button: {
    alignItems: "center",
    justifyContent: "center",
    minHeight: TOUCH_SIZE,
    paddingHorizontal: 12,
    paddingVertical: 8,
    borderRadius: RADIUS.control,
  },
  caption: {
    flexShrink: 1,
    fontFamily: "SpaceGrotesk",
    fontSize: 16,
    lineHeight: 22,
    textAlign: "center",
  },
  pressed: { opacity: 0.6 },
});
