import { StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { Button } from "@/ui/buttons/Button";
import { IconTouch } from "@/ui/buttons/IconTouch";
import { LineIcon } from "@/ui/icons/LineIcon";
import { Dialog } from "@/ui/layer/Dialog";
import { Text } from "@/ui/text/Text";

type Props = { isOpen: boolean; onAuthenticate: () => Promise<void>; onCancel: () => void };

/** Offers to unlock with a fingerprint or face, right after the passcode was set. */
export function BiometricConfirmModal({ isOpen, onAuthenticate, onCancel }: Props) {
  const { t } = useTranslation();
  const { colorScheme } = useColorMode();
  const title = t("settings:biometricLogin");
  return (
    <Dialog
      visible={isOpen}
      label={title}
      onBack={onCancel}
      cardStyle={styles.card}
      buttons={
        <>
          <Button onPress={onAuthenticate}>{t("settings:confirm")}</Button>
          <Button color="ghost" textStyle={{ color: colorScheme.lightBlue }} onPress={onCancel}>
            {t("common:cancel")}
          </Button>
        </>
      }
    >
      <View style={styles.close}>
        <IconTouch aria-label={t("common:announcement.close")} onPress={onCancel}>
          <View style={[styles.disc, { backgroundColor: colorScheme.darkGray }]}>
            <LineIcon name="close" size={16} color={colorScheme.lightestGray} />
          </View>
        </IconTouch>
      </View>
      <View style={[styles.picture, { backgroundColor: colorScheme.primaryMuted }]}>
        <LineIcon name="fingerprint" size={48} strokeWidth={1.4} color={colorScheme.lightBlue} />
      </View>
      <Text variant="h2" style={[styles.text, { color: colorScheme.lightestGray }]}>
        {title}
      </Text>
      <Text variant="body" style={styles.text}>
        {t("settings:scanYourFingerprintOrFaceForSecureAndConvenientLoginToYourAccount")}
      </Text>
    </Dialog>
  );
}

const styles = StyleSheet.create({
  card: { maxWidth: 340 },
  picture: {
    alignSelf: "center",
    alignItems: "center",
    justifyContent: "center",
    width: 96,
    height: 96,
    borderRadius: 48,
    marginVertical: 12,
  },
  text: { textAlign: "center" },
  close: { position: "absolute", top: 8, right: 8, zIndex: 1 },
  disc: {
    width: 32,
    height: 32,
    borderRadius: 16,
    alignItems: "center",
    justifyContent: "center",
  },
});
