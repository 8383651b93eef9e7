import { Pressable, StyleSheet, type StyleProp, type ViewStyle } from "react-native";
import { ON_FADED_COLOR } from "@/ui/buttons/buttonColors";
import { TOUCH_SIZE } from "@/ui/measures/measures";
import { Text } from "@/ui/text/Text";
import { LIGHT_THEME, tradeButtonStyle, useTradeTheme } from "./tradeTheme";
import { LoadingIndicator } from "@/ui/loading/LoadingIndicator";

type Props = {
  children: string;
  onPress: () => void;
  disabled?: boolean;
  loading?: boolean;
  kind?: "filled" | "outlined" | "danger" | "link";
  isSmall?: boolean;
  style?: StyleProp<ViewStyle>;
};

const DANGER = "#E74C3C";

export function TradeButton({
  children,
  onPress,
  disabled = false,
  loading = false,
  kind = "filled",
  isSmall = false,
  style,
}: Props) {
  const theme = useTradeTheme();
  const isInactive = disabled || loading;
  const isFilled = kind === "filled";
  const color = kind === "danger" ? DANGER : theme.primaryText;
  return (
    <Pressable
      role="button"
      aria-label={children}
      aria-busy={loading}
      disabled={isInactive}
      onPress={onPress}
      style={({ pressed }) => [
        tradeButtonStyle.primary,
        styles.button,
        isSmall && styles.small,
        isFilled
          ? isInactive && tradeButtonStyle.primaryDisabled
          : [styles.plain, kind !== "link" && { borderWidth: 1, borderColor: color }],
        !isFilled && isInactive && styles.idle,
        pressed && styles.pressed,
        style,
      ]}
    >
      {loading ? (
        <LoadingIndicator size="small" color={isFilled ? "#FFFFFF" : color} />
      ) : (
        <Text
          style={[
            styles.caption,
            isSmall && styles.smallCaption,
            isFilled
              ? disabled && { color: ON_FADED_COLOR[theme === LIGHT_THEME ? "light" : "dark"] }
              : { color },
            kind === "link" && styles.link,
          ]}
        >
          {children}
        </Text>
      )}
    </Pressable>
  );
}

/** A link at the end of a line. Its text is aligned with the right edge of the values below it. */
export const EndLink = (props: Pick<Props, "children" | "onPress">) => (
  <TradeButton {...props} kind="link" isSmall style={styles.end} />
);

const INSET = 12;

const styles = StyleSheet.create({
  end: { marginLeft: "auto", marginRight: -INSET },
  button: { minHeight: TOUCH_SIZE, justifyContent: "center", paddingHorizontal: INSET },
  small: { paddingVertical: 8, borderRadius: 8 },
  plain: { backgroundColor: "transparent" },
  idle: { opacity: 0.4 },
  pressed: { opacity: 0.6 },
  caption: {
    color: "#FFFFFF",
    fontFamily: "Manrope_Bold",
    fontSize: 16,
    lineHeight: 22,
    textAlign: "center",
  },
  smallCaption: { fontSize: 14, lineHeight: 18 },
  link: { textDecorationLine: "underline", fontSize: 14 },
});
