/*
 * Asks the user to restart into a downloaded update now or later. `useHotUpdatePrompt` supplies
 * the visibility and both actions, so the component keeps no state about the update itself. Going
 * back counts as "later": both call `dismiss`, which hides the dialog until an update with a
 * different ID is reported.
 */
import { StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { Button } from "@/ui/buttons/Button";
import { OutlinedButton } from "@/ui/buttons/OutlinedButton";
import { useButtonPair } from "@/ui/buttons/useButtonPair";
import { LineIcon } from "@/ui/icons/LineIcon";
import { Dialog } from "@/ui/layer/Dialog";
import { Text } from "@/ui/text/Text";
import { useHotUpdatePrompt } from "./useHotUpdatePrompt";

export function HotUpdateModal() {
  // `restart` catches its own failure, so the button below can discard the promise with `void`.
  const { visible, dismiss, restart } = useHotUpdatePrompt();
  const { t } = useTranslation("common");
  const { colorScheme } = useColorMode();
  const pair = useButtonPair();
  // Serves as both the dialog's label and the visible heading, so that the two can't differ.
  const title = t("hotUpdateTitle");
  return (
    <Dialog
      visible={visible}
      label={title}
      onBack={dismiss}
      contentStyle={styles.content}
      buttons={
        <View style={pair.row}>
          <OutlinedButton style={pair.button} onPress={dismiss}>
            {t("hotUpdateRestartLater")}
          </OutlinedButton>
          <Button style={pair.button} onPress={() => void restart()}>
            {t("hotUpdateRestartNow")}
          </Button>
        </View>
      }
    >
      <Text style={[styles.title, { color: colorScheme.lightestGray }]}>{title}</Text>
      <View style={[styles.icon, { backgroundColor: colorScheme.primaryMuted }]}>
        <LineIcon name="cloudDownload" size={28} color={colorScheme.primary} />
      </View>
      <Text variant="body" style={styles.centred}>
        {t("hotUpdateFallback")}
      </Text>
    </Dialog>
  );
}

/**
 * The icon's radius of 32 is half its width and height of 64, which makes the background a circle;
 * change them together.
 */
const styles = StyleSheet.create({
  content: { gap: 16 },
  title: { fontFamily: "SpaceGrotesk_Bold", fontSize: 20, lineHeight: 28, textAlign: "center" },
  icon: {
    alignSelf: "center",
    alignItems: "center",
    justifyContent: "center",
    width: 64,
    height: 64,
    borderRadius: 32,
  },
  centred: { textAlign: "center" },
});
