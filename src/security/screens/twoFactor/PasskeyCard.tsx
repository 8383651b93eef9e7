import { useState } from "react";
import { StyleSheet, View } from "react-native";
import { useLatestOnly } from "@/base/async/useLatestOnly";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { biometrics } from "@/platform/biometrics";
import { Button } from "@/ui/buttons/Button";
import { OutlinedButton } from "@/ui/buttons/OutlinedButton";
import { useConfirm } from "@/ui/confirm/useConfirm";
import { LineIcon } from "@/ui/icons/LineIcon";
import { Text } from "@/ui/text/Text";
import {
  registerCrossDevicePasskey,
  saveCrossDeviceCredential,
  type CrossDeviceReason,
} from "../../verify/crossDevicePasskey";
import { turnOffPasskey } from "../../verify/turnOffFactor";
import { CROSS_DEVICE_PROBLEMS } from "../../verify/useSecondFactor";
import { useTwoFactorStore } from "../../verify/useTwoFactorStore";
import { FactorCard } from "./FactorCard";

async function register(): Promise<CrossDeviceReason | undefined> {
  const result = await registerCrossDevicePasskey();
  if (!result.ok) return result.reason;
  try {
    await saveCrossDeviceCredential(result.credential);
    return undefined;
  } catch {
    return "failed";
  }
}

/** `guard` runs a change after the user has been verified. */
export function PasskeyCard({ guard }: { guard: (change: () => void) => void }) {
  const { t } = useTranslation("settings");
  const { colorScheme } = useColorMode();
  const confirm = useConfirm();
  const isRegistered = useTwoFactorStore((state) => state.crossDeviceEnabled);
  const hasAuthenticator = useTwoFactorStore((state) => state.totpEnabled);
  const [isRegistering, setIsRegistering] = useState(false);
  const [problem, setProblem] = useState<CrossDeviceReason>();
  const turns = useLatestOnly();

  const add = async () => {
    const isLatest = turns.begin();
    setProblem(undefined);
    setIsRegistering(true);
    const reason = await register();
    if (!isLatest()) return;
    setIsRegistering(false);
    setProblem(reason);
    if (!reason) useTwoFactorStore.getState().setCrossDeviceEnabled(true);
  };

  const remove = async () => {
    const isSure = await confirm({
      title: t("twoFactor.crossDevice.removeTitle"),
      message: t("twoFactor.crossDevice.removeBody"),
      confirmText: t("twoFactor.crossDevice.removeCta"),
      cancelText: t("common:cancel"),
      destructive: true,
    });
    if (isSure) guard(() => void turnOffPasskey());
  };

  const sameDevice = t("twoFactor.crossDevice.sameDeviceNotice");
  return (
    <FactorCard
      icon="phone"
      title={t("twoFactor.crossDevice.title")}
      status={
        isRegistered
          ? { tone: "accent", text: t("twoFactor.pill.registered") }
          : { tone: "neutral", text: t("twoFactor.pill.disabled") }
      }
      hints={isRegistered ? [sameDevice] : [t("twoFactor.crossDevice.description"), sameDevice]}
    >
      {isRegistered ? (
        <>
          {!hasAuthenticator && (
            <View style={styles.warning}>
              <LineIcon name="alert" size={16} color={colorScheme.warningText} />
              <Text variant="body" style={[styles.words, { color: colorScheme.warningText }]}>
                {t(
                  biometrics.hasPrompt
                    ? "twoFactor.crossDevice.onlyFactorWarning"
                    : "own:passkeyInBrowser.onlyFactor",
                )}
              </Text>
            </View>
          )}
          <OutlinedButton frame="neutral" onPress={remove}>
            {t("twoFactor.crossDevice.remove")}
          </OutlinedButton>
        </>
      ) : (
        <>
          <Button loading={isRegistering} onPress={() => guard(() => void add())}>
            {t("twoFactor.crossDevice.register")}
          </Button>
          {problem && (
            <Text
              variant="body"
              accessibilityLiveRegion="polite"
              style={{ color: colorScheme.redPrimary }}
            >
              {t(CROSS_DEVICE_PROBLEMS[problem])}
            </Text>
          )}
        </>
      )}
    </FactorCard>
  );
}

const styles = StyleSheet.create({
  warning: { flexDirection: "row", gap: 8 },
  words: { flex: 1 },
});
