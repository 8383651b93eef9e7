/*
 * Shows a dialog with a warning sign once the limit on user-added networks is reached. It keeps no
 * state of its own: the parent controls `visible`, and the button, the close icon and the dialog's
 * back action share the one `onPressCancel` callback, so the parent must turn `visible` off there.
 */
import { StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { Button } from "@/ui/buttons/Button";
import { IconTouch } from "@/ui/buttons/IconTouch";
import { LineIcon } from "@/ui/icons/LineIcon";
import { Dialog } from "@/ui/layer/Dialog";
import { WarningSign } from "@/ui/loading/resultIcons";
import { Text } from "@/ui/text/Text";

type Props = { visible: boolean; onPressCancel: () => void };

/** Tells the user that no more networks can be added. */
export function MaximumNetworkModal({ visible, onPressCancel }: Props) {
  const { t } = useTranslation();
  const { colorScheme } = useColorMode();
  // Serves as both the dialog's `label` and the visible heading, so the two can't differ.
  const title = t("settings:exceedsMaximumCustomizedNetworkCapacity");
  return (
    <Dialog
      visible={visible}
      label={title}
      onBack={onPressCancel}
      cardStyle={styles.card}
      contentStyle={styles.content}
      buttons={<Button onPress={onPressCancel}>{t("common:done")}</Button>}
    >
      <View style={styles.close}>
        <IconTouch aria-label={t("common:announcement.close")} onPress={onPressCancel}>
          <LineIcon name="close" size={20} color={colorScheme.text} />
        </IconTouch>
      </View>
      <WarningSign size={72} />
      <Text variant="h3" style={[styles.text, { color: colorScheme.lightestGray }]}>
        {title}
      </Text>
      <Text variant="body" style={styles.text}>
        {t("settings:customizedNetworkHasReached")}
      </Text>
    </Dialog>
  );
}

/**
 * Absolute positioning takes the close icon out of the centered column, so it sits in the corner
 * and doesn't push the warning sign down.
 */
const styles = StyleSheet.create({
  card: { maxWidth: 340 },
  content: { alignItems: "center", paddingTop: 32 },
  close: { position: "absolute", top: 4, right: 4 },
  text: { textAlign: "center" },
});
