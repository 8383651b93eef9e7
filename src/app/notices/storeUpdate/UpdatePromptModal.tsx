/*
 * Draws the update dialog from its props and keeps no state of its own. For an optional update,
 * the back action and the second button both call `onRemindLater`. For a forced one that button is
 * gone and going back does nothing, so the dialog stays until `visible` changes. The upgrade
 * button gives the channel and URL to `openUpgradePage`, which works out the same list of pages
 * that decides here whether the button shows.
 */
import { StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { Button } from "@/ui/buttons/Button";
import { OutlinedButton } from "@/ui/buttons/OutlinedButton";
import { Dialog } from "@/ui/layer/Dialog";
import { Text } from "@/ui/text/Text";
import type { AppChannel } from "./appChannel";
import { openUpgradePage, upgradePages } from "./upgradePage";

type Props = {
  visible: boolean;
  currentVersion: string;
  /**
   * Empty as long as no check has named a version, for example when the service forces the update
   * before the relay has responded. The row with the latest version is then left out.
   */
  availableVersion: string;
  /** The user can't close the dialog, only upgrade. */
  forceUpdate: boolean;
  channel: AppChannel;
  /**
   * Used only for "android_apk", and only if it's an https URL. Otherwise the pages from the build
   * settings apply.
   */
  downloadUrl: string;
  onRemindLater: () => void;
};

export function UpdatePromptModal({
  visible,
  currentVersion,
  availableVersion,
  forceUpdate,
  channel,
  downloadUrl,
  onRemindLater,
}: Props) {
  const { t } = useTranslation("common");
  const { colorScheme } = useColorMode();
  const title = t("updateAvailable");
  const stay = () => undefined;
  return (
    <Dialog
      visible={visible}
      label={title}
      onBack={forceUpdate ? stay : onRemindLater}
      buttons={
        <>
          {upgradePages(channel, downloadUrl).length > 0 && (
            <Button onPress={() => void openUpgradePage(channel, downloadUrl)}>
              {t("upgradeNow")}
            </Button>
          )}
          {!forceUpdate && (
            <OutlinedButton onPress={onRemindLater}>{t("remindLater")}</OutlinedButton>
          )}
        </>
      }
    >
      <Text variant="h3" style={[styles.title, { color: colorScheme.lightestGray }]}>
        {title}
      </Text>
      <Text variant="body">{t("updateDescription")}</Text>
      <View>
        <VersionRow label={t("currentVersionLabel")} version={currentVersion} />
        {availableVersion !== "" && (
          <VersionRow label={t("latestVersionLabel")} version={availableVersion} />
        )}
      </View>
    </Dialog>
  );
}

/**
 * The version may shrink and is limited to one line, so a long one is cut off and the label keeps
 * its place.
 */
function VersionRow({ label, version }: { label: string; version: string }) {
  const { colorScheme } = useColorMode();
  return (
    <View style={styles.row}>
      <Text variant="body">{label}</Text>
      <Text
        variant="mono"
        numberOfLines={1}
        style={[styles.version, { color: colorScheme.lightestGray }]}
      >
        {version}
      </Text>
    </View>
  );
}

const styles = StyleSheet.create({
  title: { textAlign: "center" },
  version: { flexShrink: 1 },
  row: { flexDirection: "row", justifyContent: "space-between", gap: 12, paddingVertical: 4 },
});
