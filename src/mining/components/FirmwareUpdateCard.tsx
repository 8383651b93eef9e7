/*
 * Joins two queries and a mutation from one hook: the manifest supplies the version, the flag
 * supplies the switch position, and a change sends both back. Each query is waited for separately,
 * so one can be shown while the other is still loading. If either fails, a single warning appears
 * at the bottom of the card.
 */
import { StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { toast } from "@/base/toast/toast";
import { hasFailed } from "@/base/query/useApiState";
import { useTranslation } from "@/i18n/useTranslation";
import { Switch } from "@/ui/fields/Switch";
import { LoadingIndicator } from "@/ui/loading/LoadingIndicator";
import { Text } from "@/ui/text/Text";
import { useFirmwareUpdates } from "../firmware/useFirmwareUpdates";
import { Card } from "./Card";
import { NOTHING } from "./format";
import { miningColors } from "./miningColors";

/** The latest firmware version, and a switch for automatic updates of this pool user's miners. */
export function FirmwareUpdateCard({ username }: { username: string }) {
  const { t } = useTranslation("mining");
  const { colorMode, colorScheme } = useColorMode();
  const { manifest, flag, change } = useFirmwareUpdates(username);
  const { mutate, isPending } = change;
  const version = manifest.data?.version;

  // Gets the position the user wants. The request must name a version, so nothing is sent until
  // the manifest has supplied one.
  const set = (update_flag: boolean) => {
    if (!version) return;
    // The position isn't stored here but read from the flag query. While the request runs, an
    // indicator replaces the switch, so it can't be toggled twice.
    mutate(
      { update_flag, to_version: version },
      {
        onError: () =>
          toast.show({ type: "error", position: "bottom", text1: t("firmware.updateFailed") }),
      },
    );
  };
  // Waiting ends with data or with a failure. Without the second condition, a failed request would
  // leave the indicator spinning instead of showing the placeholder.
  const isWaiting = manifest.data === undefined && !hasFailed(manifest);
  // Keeps the switch disabled while the flag loads, because its "off" position is then only a
  // fallback and not the user's setting.
  const isFlagWaiting = flag.data === undefined && !hasFailed(flag);
  return (
    <Card style={styles.card}>
      <Text variant="h3" role="heading" style={{ color: colorScheme.lightestGray }}>
        {t("firmware.title")}
      </Text>
      <View style={styles.row}>
        <Text variant="body" style={styles.text}>
          {t("firmware.latestVersion")}
        </Text>
        {isWaiting ? (
          <LoadingIndicator />
        ) : (
          <Text style={[styles.version, { color: colorScheme.lightestGray }]}>
            {version ?? NOTHING}
          </Text>
        )}
      </View>
      <View style={[styles.line, { backgroundColor: miningColors[colorMode].line }]} />
      <View style={styles.row}>
        <View style={styles.text}>
          <Text variant="body">{t("firmware.autoUpdate")}</Text>
          <Text variant="caption">{t("firmware.autoUpdateHint")}</Text>
        </View>
        {isPending ? (
          <LoadingIndicator />
        ) : (
          <Switch
            toggle={flag.data?.update_flag ?? false}
            setToggle={set}
            accessibilityLabel={t("firmware.autoUpdate")}
            disabled={!version || isFlagWaiting}
          />
        )}
      </View>
      {(hasFailed(manifest) || hasFailed(flag)) && (
        <Text role="alert" variant="caption" style={{ color: miningColors[colorMode].warning }}>
          {t("firmware.loadFailed")}
        </Text>
      )}
    </Card>
  );
}

/**
 * The minimum height keeps a row from collapsing when its text or switch is swapped for an
 * indicator.
 */
const styles = StyleSheet.create({
  card: { gap: 10 },
  row: {
    flexDirection: "row",
    alignItems: "center",
    justifyContent: "space-between",
    gap: 12,
    minHeight: 32,
  },
  text: { flex: 1 },
  version: { fontFamily: "IBMPlexMono_500", fontSize: 14, lineHeight: 20 },
  line: { height: StyleSheet.hairlineWidth },
});
