import { ScrollView, StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { Button } from "@/ui/buttons/Button";
import { OutlinedButton } from "@/ui/buttons/OutlinedButton";
import { LineIcon } from "@/ui/icons/LineIcon";
import { Dialog } from "@/ui/layer/Dialog";
import { Text } from "@/ui/text/Text";
import { useHotUpdatePrompt } from "./useHotUpdatePrompt";

export function HotUpdateModal() {
  const { visible, dismiss, restart } = useHotUpdatePrompt();
  const { t } = useTranslation("common");
  const { colorScheme } = useColorMode();
  const title = t("hotUpdateTitle");
  return (
    <Dialog visible={visible} label={title} onBack={dismiss} cardStyle={styles.card}>
      <Text style={[styles.title, { color: colorScheme.lightestGray }]}>{title}</Text>
      <View style={[styles.icon, { backgroundColor: colorScheme.primaryMuted }]}>
        <LineIcon name="cloudDownload" size={28} color={colorScheme.primary} />
      </View>
      <ScrollView style={styles.message}>
        <Text variant="body" style={styles.centred}>
          {t("hotUpdateFallback")}
        </Text>
      </ScrollView>
      <View style={styles.buttons}>
        <OutlinedButton style={styles.button} onPress={dismiss}>
          {t("hotUpdateRestartLater")}
        </OutlinedButton>
        <Button style={styles.button} onPress={() => void restart()}>
          {t("hotUpdateRestartNow")}
        </Button>
      </View>
    </Dialog>
  );
}

const styles = StyleSheet.create({
  card: { gap: 16 },
  title: { fontFamily: "SpaceGrotesk_Bold", fontSize: 20, lineHeight: 28, textAlign: "center" },
  icon: {
    alignSelf: "center",
    alignItems: "center",
    justifyContent: "center",
    width: 64,
    height: 64,
    borderRadius: 32,
  },
  message: { flexGrow: 0, maxHeight: 160 },
  centred: { textAlign: "center" },
  buttons: { flexDirection: "row", gap: 12 },
  button: { flex: 1 },
});
