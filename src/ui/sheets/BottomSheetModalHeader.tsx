import type { ReactNode } from "react";
import { Pressable, StyleSheet, View, type StyleProp, type ViewStyle } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { LineIcon } from "../icons/LineIcon";
import { TOUCH_SIZE } from "../measures/measures";
import { Text } from "../text/Text";

type Props = {
  title: string;
  /** Without it, the header has no button. */
  onPressActionButton?: () => void;
  /** Replaces the close icon. */
  actionButton?: ReactNode;
  /** The button's name, if it does something other than close the sheet. */
  actionLabel?: string;
  style?: StyleProp<ViewStyle>;
};

/** The title bar of a sheet. */
export function BottomSheetModalHeader({
  title,
  onPressActionButton,
  actionButton,
  actionLabel,
  style,
}: Props) {
  const { t } = useTranslation("common");
  const { colorScheme } = useColorMode();
  return (
    <View style={[styles.bar, { borderBottomColor: colorScheme.darkerGray }, style]}>
      <Text role="heading" style={[styles.title, { color: colorScheme.lightestGray }]}>
        {title}
      </Text>
      {onPressActionButton && (
        <Pressable
          role="button"
          aria-label={actionLabel ?? t("announcement.close")}
          onPress={onPressActionButton}
          style={({ pressed }) => [styles.action, pressed && styles.pressed]}
        >
          {actionButton ?? <LineIcon name="close" size={20} color={colorScheme.lightestGray} />}
        </Pressable>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  bar: {
    minHeight: 48,
    justifyContent: "center",
    paddingVertical: 12,
    paddingHorizontal: 56,
    borderBottomWidth: 1,
  },
  title: {
    fontFamily: "SpaceGrotesk_500",
    fontSize: 16,
    lineHeight: 20,
    textAlign: "center",
    userSelect: "none",
  },
  // The icon is 20 points from the edge, in the middle of the touch area.
  action: {
    position: "absolute",
    top: 0,
    bottom: 0,
    right: 8,
    minWidth: TOUCH_SIZE,
    alignItems: "center",
    justifyContent: "center",
  },
  pressed: { opacity: 0.6 },
});
