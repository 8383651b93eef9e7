/*
 * Draws a bordered box with an info icon, a message and, if it can be dismissed, a close button.
 * Color mode and tone together pick one set from `COLORS`, which splits into the box's style and
 * the colors of text and icon. The component holds no state: after a press on the close button,
 * the caller has to stop rendering it.
 */
import { StyleSheet, View, type StyleProp, type ViewStyle } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { AppColors, AppColorsLight, type ColorMode } from "@/base/theme/palette";
import { IconTouch } from "../buttons/IconTouch";
import { LineIcon } from "../icons/LineIcon";
import { RADIUS } from "../measures/measures";
import { STATE_TEXT_COLORS } from "../text/stateColors";
import { Text } from "../text/Text";

type Tone = "warning" | "error";
type NoticeColors = { backgroundColor: string; borderColor: string; text: string; icon: string };

/**
 * The nested records make the compiler demand a full set of colors for each pair of mode and tone.
 */
const COLORS: Record<ColorMode, Record<Tone, NoticeColors>> = {
  dark: {
    warning: {
      backgroundColor: "rgba(255, 192, 67, 0.10)",
      borderColor: "rgba(255, 192, 67, 0.30)",
      text: AppColors.contentSecondary,
      icon: AppColors.unconfirmStatus,
    },
    error: {
      backgroundColor: AppColors.bgRedTransparent,
      borderColor: "rgba(250, 56, 62, 0.28)",
      // The red of button backgrounds is too dark for small text.
      text: AppColors.errorLight,
      icon: AppColors.errorLight,
    },
  },
  light: {
    warning: {
      backgroundColor: "rgba(200, 140, 0, 0.12)",
      borderColor: "rgba(200, 140, 0, 0.28)",
      text: AppColorsLight.text,
      icon: AppColorsLight.warningText,
    },
    error: {
      backgroundColor: "rgba(217, 48, 54, 0.08)",
      borderColor: "rgba(217, 48, 54, 0.24)",
      text: STATE_TEXT_COLORS.light.error,
      icon: AppColorsLight.redPrimary,
    },
  },
};

type Props = {
  message: string;
  tone: Tone;
  /**
   * Applied last, so it can override the box's own layout and colors.
   */
  style?: StyleProp<ViewStyle>;
  /**
   * Without it, there is no close button, and `dismissAccessibilityLabel` has no effect.
   */
  onDismiss?: () => void;
  dismissAccessibilityLabel?: string;
};

/** A warning or an error within a page, such as a balance too low for the fee. */
export function BalanceNotice({
  message,
  tone,
  style,
  onDismiss,
  dismissAccessibilityLabel = "Close",
}: Props) {
  const { colorMode } = useColorMode();
  // `box` keeps what is left, `backgroundColor` and `borderColor`, and is used directly as a
  // style. A field added to `NoticeColors` would end up there too unless it's taken out here.
  const { text, icon, ...box } = COLORS[colorMode][tone];
  return (
    <View role="alert" style={[styles.box, box, style]}>
      <View style={styles.icon}>
        <LineIcon name="info" size={15} color={icon} />
      </View>
      <Text style={[styles.message, { color: text }]}>{message}</Text>
      {onDismiss && (
        <IconTouch
          aria-label={dismissAccessibilityLabel}
          testID="balance-notice-dismiss"
          footprint={18}
          onPress={onDismiss}
        >
          <LineIcon name="close" size={16} color={text} />
        </IconTouch>
      )}
    </View>
  );
}

/**
 * Shared by the icon's frame and the message, so they stay aligned: the 15-point icon has 1.5
 * points of space above and below.
 */
const LINE_HEIGHT = 18;

const styles = StyleSheet.create({
  box: {
    flexDirection: "row",
    alignItems: "flex-start",
    gap: 8,
    padding: 12,
    borderWidth: 1,
    borderRadius: RADIUS.card,
  },
  // Centered on the first line of the message.
  icon: { height: LINE_HEIGHT, justifyContent: "center" },
  message: { flex: 1, fontFamily: "Manrope_500", fontSize: 12, lineHeight: LINE_HEIGHT },
});
