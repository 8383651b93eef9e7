/*
 * Asks for the passcode and, where allowed and available, for biometrics; either one leads to
 * `onCorrect`. On mount it schedules the system's prompt or else the focus of the field, and a
 * prompt that doesn't succeed falls back to the field. The prompt and the focus share one delayed
 * call.
 */
import { useEffect, useEffectEvent, useRef } from "react";
import { Keyboard, StyleSheet, View, type TextInput } from "react-native";
import { useDelayedCall } from "@/base/async/useDelayedCall";
import { useLatestOnly } from "@/base/async/useLatestOnly";
import { PASSCODE_SIZE } from "@/base/config/constants";
import { useAppSettingsStore } from "@/base/settings/useAppSettingsStore";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { Text } from "@/ui/text/Text";
import { CodeEntry } from "../passcode/CodeEntry";
import { passcodeErrorKey } from "../passcode/passcode";
import { useCodeEntry } from "../passcode/useCodeEntry";
import { onAuthenticate, selectHasBiometrics } from "./biometricConfirm";
import { BiometricsLink } from "./BiometricsLink";

type Props = { promptText: string | undefined; allowBiometric: boolean; onCorrect: () => void };

const FOCUS_DELAY_MS = 100;
/** Long enough for the sheet to open. */
const PROMPT_DELAY_MS = 300;

export function PasscodeStep({ promptText, allowBiometric, onCorrect }: Props) {
  const { t } = useTranslation();
  const { colorScheme } = useColorMode();
  const hasBiometrics = useAppSettingsStore(selectHasBiometrics) && allowBiometric;
  const entry = useCodeEntry({ size: PASSCODE_SIZE, check: passcodeErrorKey, onCorrect });
  const field = useRef<TextInput>(null);
  const next = useDelayedCall();
  const prompts = useLatestOnly();

  const focusField = () => next.start(() => field.current?.focus(), FOCUS_DELAY_MS);
  const authenticate = async () => {
    const isLatest = prompts.begin();
    Keyboard.dismiss();
    // A rejected prompt arrives here as false, so it takes the same path as a refusal.
    const isOwner = await onAuthenticate();
    // Pressing the link while an earlier prompt is pending starts a second run. The earlier answer
    // is then dropped, so it can neither call `onCorrect` as well nor bring up the keyboard.
    if (!isLatest()) return;
    if (isOwner) onCorrect();
    else focusField();
  };

  // An effect event reads the current values without being a dependency. The effect below can
  // therefore run only on mount, and a later change of `hasBiometrics` doesn't prompt again.
  const begin = useEffectEvent(() => {
    if (hasBiometrics) next.start(() => void authenticate(), PROMPT_DELAY_MS);
    else focusField();
  });
  useEffect(() => begin(), []);

  const prompt = promptText ?? t("settings:passcode.enterPasscodeToContinue");
  return (
    <View style={styles.step}>
      <Text variant="body" style={[styles.prompt, { color: colorScheme.lightestGray }]}>
        {prompt}
      </Text>
      <CodeEntry
        ref={field}
        entry={entry}
        label={prompt}
        correctText={t("settings:passcode.verified")}
        autoFocus={false}
      />
      {hasBiometrics && <BiometricsLink onPress={authenticate} />}
    </View>
  );
}

const styles = StyleSheet.create({
  step: { gap: 16 },
  prompt: { textAlign: "center" },
});
