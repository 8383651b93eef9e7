import { ScrollView, StyleSheet, View } from "react-native";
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
  availableVersion: string;
  /** Leaves no way out but the upgrade. */
  forceUpdate: boolean;
  channel: AppChannel;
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
      cardStyle={styles.card}
    >
      <Text variant="h3" style={[styles.title, { color: colorScheme.lightestGray }]}>
        {title}
      </Text>
      <ScrollView tabIndex={0} style={styles.message}>
        <Text variant="body" style={styles.description}>
          {t("updateDescription")}
        </Text>
        <VersionRow label={t("currentVersionLabel")} version={currentVersion} />
        {availableVersion !== "" && (
          <VersionRow label={t("latestVersionLabel")} version={availableVersion} />
        )}
      </ScrollView>
      {upgradePages(channel, downloadUrl).length > 0 && (
        <Button onPress={() => void openUpgradePage(channel, downloadUrl)}>
          {t("upgradeNow")}
        </Button>
      )}
      {!forceUpdate && <OutlinedButton onPress={onRemindLater}>{t("remindLater")}</OutlinedButton>}
    </Dialog>
  );
}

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
  card: { gap: 12 },
  title: { textAlign: "center" },
  // Large text scrolls: a forced update has no way out but its button.
  message: { flexGrow: 0, flexShrink: 1 },
  description: { marginBottom: 12 },
  version: { flexShrink: 1 },
  row: { flexDirection: "row", justifyContent: "space-between", gap: 12, paddingVertical: 4 },
});
