/*
 * Shows the app version with a shortened commit hash, and a link to the terms of service. Presses
 * on the version row go to usePreviewTaps, which counts them without rendering anything. Enough
 * taps in a row flip the stored preview setting, and a toast then shows the new state with the
 * configuration URL that belongs to it.
 */
import { useNavigation } from "@react-navigation/native";
import { useRef } from "react";
import { ScrollView, StyleSheet } from "react-native";
import { useDelayedCall } from "@/base/async/useDelayedCall";
import { getAppVersion } from "@/base/config/appVersion";
import { ENV_CONFIG } from "@/base/config/env";
import { getConfigurationURL } from "@/base/config/serverConfigClient";
import { useAppSettingsStore } from "@/base/settings/useAppSettingsStore";
import { useColorMode } from "@/base/settings/useColorMode";
import { toast } from "@/base/toast/toast";
import { useTranslation } from "@/i18n/useTranslation";
import { SelectModalTriggerButtonButton } from "@/ui/fields/SelectModalTriggerButtonButton";
import { LineIcon } from "@/ui/icons/LineIcon";
import { PAGE_COLUMN, SCREEN_PADDING } from "@/ui/measures/measures";
import { Text } from "@/ui/text/Text";
import { useUserStore } from "@/user/accounts/useUserStore";
import { SettingsCard } from "./SettingsCard";

const REQUIRED_TAPS = 7;
const TAP_TIMEOUT_MS = 3000;

/** Testers turn the preview configuration on and off by tapping the version several times. */
function usePreviewTaps() {
  // A ref, because the count isn't displayed and has to survive renders without causing them.
  const taps = useRef(0);
  const forgetting = useDelayedCall();
  return () => {
    taps.current += 1;
    // Every tap restarts the wait, so the count is dropped after three seconds without a tap, not
    // three seconds after the first one. The last tap cancels it too and leaves no timer behind.
    forgetting.cancel();
    if (taps.current < REQUIRED_TAPS) {
      forgetting.start(() => {
        taps.current = 0;
      }, TAP_TIMEOUT_MS);
      return;
    }
    // Switching back takes seven more taps.
    taps.current = 0;
    const settings = useAppSettingsStore.getState();
    const usePreviewData = !settings.usePreviewData;
    settings.setUsePreviewData(usePreviewData);
    const networkMode = useUserStore.getState().currentAccountNetworkMode;
    // Built from the flipped value, since `settings` was read before the change.
    const url = getConfigurationURL({ networkMode, usePreviewData });
    const text = `Preview mode ${usePreviewData ? "enabled" : "disabled"}\n${url}`;
    toast.show({ type: "info", position: "bottom", text1: text });
  };
}

export function About() {
  const { t } = useTranslation();
  const { colorScheme } = useColorMode();
  const navigation = useNavigation();
  const tapVersion = usePreviewTaps();
  const strong = colorScheme.lightestGray;
  return (
    <ScrollView contentContainerStyle={styles.page}>
      <SettingsCard>
        <SelectModalTriggerButtonButton
          title={t("settings:appVersion")}
          RenderRightIcon={
            <Text variant="body" style={{ color: strong }}>
              {`${getAppVersion()} - ${ENV_CONFIG.BUILD_COMMIT_HASH.slice(0, 7)}`}
            </Text>
          }
          onPress={tapVersion}
        />
        <SelectModalTriggerButtonButton
          title={t("navigation:screenTitle.termsOfService")}
          RenderRightIcon={<LineIcon name="chevronRight" size={16} color={strong} />}
          onPress={() => navigation.navigate("termsOfService")}
        />
      </SettingsCard>
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  page: { ...PAGE_COLUMN, padding: SCREEN_PADDING },
});
