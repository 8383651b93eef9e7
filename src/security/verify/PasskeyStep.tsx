/*
 * Asks the user to confirm with a passkey on another device, and offers a way on when that passkey
 * is lost. The check and the recovery both go through `run`, which shows the loading state, drops
 * outdated results and calls `onVerified` when no problem comes back. Once the passkey counts as
 * lost, the step either turns into a recovery screen with the same button or adds a text that says
 * what else to do.
 */
import { useState } from "react";
import { StyleSheet, View } from "react-native";
import { useLatestOnly } from "@/base/async/useLatestOnly";
import { useColorMode } from "@/base/settings/useColorMode";
import type { TextKey } from "@/i18n/keys";
import { useTranslation } from "@/i18n/useTranslation";
import { biometrics } from "@/platform/biometrics";
import { Button } from "@/ui/buttons/Button";
import { LineIcon } from "@/ui/icons/LineIcon";
import { RADIUS } from "@/ui/measures/measures";
import { Text } from "@/ui/text/Text";
import { StepLink } from "./StepLink";
import { CROSS_DEVICE_PROBLEMS, useSecondFactor } from "./useSecondFactor";

type Props = {
  onVerified: () => void;
  /**
   * Undefined when the code isn't among the user's methods. If it's there, recovery isn't offered,
   * because the code is the way to go on.
   */
  onUseCode: (() => void) | undefined;
  /** Whether the user can remove a lost passkey here. */
  allowRecovery: boolean;
};

export function PasskeyStep({ onVerified, onUseCode, allowRecovery }: Props) {
  const { t } = useTranslation("settings");
  const { colorScheme } = useColorMode();
  const { promptCrossDevice, recoverLostCrossDevice } = useSecondFactor();
  const [problem, setProblem] = useState<TextKey>();
  const [state, setState] = useState<"asking" | "loading" | "verified">("asking");
  // Set by the link or by an `invalidated` result and not reset, so the step stays in its lost
  // form until it unmounts.
  const [isLost, setIsLost] = useState(false);
  const turns = useLatestOnly();
  // The device's own screen lock can replace a lost passkey, but a browser can't ask for it.
  const recovers = isLost && !onUseCode && allowRecovery && biometrics.hasPrompt;
  // Shown for a lost passkey when there's neither a code to switch to nor recovery. If the device
  // has a prompt, that means `allowRecovery` is false.
  const wayBack = biometrics.hasPrompt
    ? "twoFactor.crossDevice.lostGoToSettings"
    : "own:passkeyInBrowser.lost";

  // `check` resolves to the text key of a problem, or to undefined for success. It has to report
  // failures as a key, since a rejection would skip the lines that end the loading state.
  const run = async (check: () => Promise<TextKey | undefined>) => {
    const isLatest = turns.begin();
    setProblem(undefined);
    setState("loading");
    const found = await check();
    // A newer run has taken over, so this result must neither change the state nor report a
    // success.
    if (!isLatest()) return;
    setProblem(found);
    // `verified` keeps the button disabled while the parent finishes, so another press can't start
    // a new check.
    setState(found ? "asking" : "verified");
    // If recovery is possible after an `invalidated` result, the next render swaps the button's
    // action from `confirm` to `recover`. The problem text stays until that button is pressed.
    if (!found) onVerified();
    else if (found === CROSS_DEVICE_PROBLEMS.invalidated) setIsLost(true);
  };
  // Each reason needs a text key in `CROSS_DEVICE_PROBLEMS`, because `run` takes undefined as
  // success.
  const confirm = () =>
    run(async () => {
      const result = await promptCrossDevice();
      return result.ok ? undefined : CROSS_DEVICE_PROBLEMS[result.reason];
    });
  // A falsy result gives no reason, so it shows the general `failed` text. A successful recovery
  // completes the step just like a confirmed passkey.
  const recover = () =>
    run(async () => ((await recoverLostCrossDevice()) ? undefined : CROSS_DEVICE_PROBLEMS.failed));

  const strong = { color: colorScheme.lightestGray };
  return (
    <View style={styles.step}>
      {recovers ? (
        <View style={styles.lost}>
          <LineIcon name="lockReset" size={32} color={colorScheme.primary} />
          <Text variant="h3" style={[styles.centred, strong]}>
            {t("twoFactor.crossDevice.lost")}
          </Text>
          <Text variant="body" style={styles.centred}>
            {t("twoFactor.crossDevice.lostGoToSettings")}
          </Text>
        </View>
      ) : (
        <>
          <Text variant="body" style={[styles.centred, strong]}>
            {t("twoFactor.crossDevice.prompt")}
          </Text>
          <View style={[styles.hint, { backgroundColor: colorScheme.primaryMuted }]}>
            <LineIcon name="qrCode" size={24} color={colorScheme.lightBlue} />
            <Text variant="body" style={[styles.hintText, strong]}>
              {t("twoFactor.crossDevice.hint")}
            </Text>
          </View>
        </>
      )}
      <Button
        loading={state === "loading"}
        disabled={state === "verified"}
        onPress={recovers ? recover : confirm}
      >
        {t(recovers ? "twoFactor.crossDevice.recover" : "twoFactor.crossDevice.continue")}
      </Button>
      {problem && (
        <Text
          variant="body"
          accessibilityLiveRegion="polite"
          style={[styles.centred, { color: colorScheme.redPrimary }]}
        >
          {t(problem)}
        </Text>
      )}
      {!recovers && (
        <View style={styles.links}>
          <StepLink small onPress={() => setIsLost(true)}>
            {t("twoFactor.crossDevice.lost")}
          </StepLink>
          {onUseCode && (
            <StepLink small onPress={onUseCode}>
              {t("twoFactor.step.useCode")}
            </StepLink>
          )}
        </View>
      )}
      {isLost && !recovers && (
        <Text variant="body" style={styles.centred}>
          {t(onUseCode ? "twoFactor.crossDevice.lostUseCode" : wayBack)}
        </Text>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  step: { gap: 12 },
  centred: { textAlign: "center" },
  lost: { alignItems: "center", gap: 8 },
  hint: {
    flexDirection: "row",
    alignItems: "center",
    gap: 12,
    padding: 12,
    borderRadius: RADIUS.card,
  },
  hintText: { flex: 1 },
  links: { flexDirection: "row", flexWrap: "wrap", justifyContent: "space-between", columnGap: 16 },
});
