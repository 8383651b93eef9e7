/*
 * Shows a title and a text, with an optional icon, on a card above a dark ground. The parent owns
 * the visibility: a close request from the modal, a press outside the card and the close button
 * all lead to the same callback, which has to set `visible` to false. The text colours follow the
 * current colour scheme, while the ground and the icon's circle use fixed palette colours.
 */
import type { ReactNode } from "react";
import { Pressable, StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { AppColors } from "@/base/theme/palette";
import { useTranslation } from "@/i18n/useTranslation";
import { IconTouch } from "@/ui/buttons/IconTouch";
import { LineIcon } from "@/ui/icons/LineIcon";
import { CustomModalWithAnimation } from "@/ui/layer/CustomModalWithAnimation";
import { Text } from "@/ui/text/Text";

type Props = {
  visible: boolean;
  title: string;
  content: string;
  /**
   * Without an icon an empty view takes its place, because the header spreads its children apart
   * and a lone close button would move to the left.
   */
  icon?: ReactNode;
  onCancel: () => void;
};

/** Explains a part of the form. */
export function InfoModal({ visible, title, content, icon, onCancel }: Props) {
  const { t } = useTranslation("common");
  const { colorScheme } = useColorMode();
  const strong = { color: colorScheme.lightestGray };
  return (
    <CustomModalWithAnimation
      visible={visible}
      label={title}
      onRequestClose={onCancel}
      style={styles.ground}
    >
      <View style={styles.layer}>
        <Pressable
          aria-hidden
          tabIndex={-1}
          testID="info-backdrop"
          onPress={onCancel}
          style={StyleSheet.absoluteFill}
        />
        <View
          style={[
            styles.card,
            { backgroundColor: colorScheme.bgModal, borderColor: colorScheme.modalDivider },
          ]}
        >
          <View style={styles.header}>
            {icon ? <View style={styles.icon}>{icon}</View> : <View />}
            <IconTouch aria-label={t("announcement.close")} onPress={onCancel}>
              <LineIcon name="close" size={24} color={colorScheme.lightestGray} />
            </IconTouch>
          </View>
          <Text role="heading" style={[styles.title, strong]}>
            {title}
          </Text>
          <Text style={[styles.content, strong]}>{content}</Text>
        </View>
      </View>
    </CustomModalWithAnimation>
  );
}

/**
 * The backdrop fills `layer` and is rendered before the card, so the card lies on top and a press
 * on it doesn't reach the backdrop. The backdrop is hidden from screen readers and the tab order,
 * since the close button does the same job.
 */
const styles = StyleSheet.create({
  ground: { backgroundColor: AppColors.blackOpacity90 },
  layer: { flex: 1, justifyContent: "center", padding: 16 },
  card: {
    alignSelf: "center",
    width: "100%",
    maxWidth: 480,
    padding: 16,
    gap: 12,
    borderWidth: 1,
    borderRadius: 16,
  },
  header: { flexDirection: "row", justifyContent: "space-between", alignItems: "center" },
  icon: {
    width: 40,
    height: 40,
    alignItems: "center",
    justifyContent: "center",
    borderRadius: 20,
    backgroundColor: AppColors.primary,
  },
  title: { fontFamily: "SpaceGrotesk_700", fontSize: 24, lineHeight: 32 },
  content: { fontFamily: "Manrope_500", fontSize: 16, lineHeight: 24 },
});
