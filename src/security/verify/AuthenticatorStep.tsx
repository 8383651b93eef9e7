/*
 * Asks for a code from the authenticator and reports success through `onVerified`. The typed code
 * goes through `useCodeEntry` to `verifyTotp`, whose result is turned into the text key of a
 * problem, or into undefined when the code is right.
 */
import { StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import type { TextKey } from "@/i18n/keys";
import { useTranslation } from "@/i18n/useTranslation";
import { Text } from "@/ui/text/Text";
import { CodeEntry } from "../passcode/CodeEntry";
import { useCodeEntry } from "../passcode/useCodeEntry";
import { StepLink } from "./StepLink";
import { TOTP_DIGITS } from "./totp";
import { useSecondFactor, type TotpResult } from "./useSecondFactor";

/**
 * The `Record` type demands an entry for every `TotpResult`, so a new result doesn't compile until
 * it has one here. An entry of undefined means that there is no problem, so only `ok` may have it.
 */
const PROBLEMS: Record<TotpResult, TextKey | undefined> = {
  ok: undefined,
  invalid: "settings:twoFactor.authenticator.invalidCode",
  missing: "settings:twoFactor.authenticator.missing",
  replayed: "settings:twoFactor.step.replayed",
};

/**
 * `SecondFactorStep` passes undefined for `onUsePasskey` if the passkey isn't among the user's
 * methods, and the link is then left out.
 */
type Props = { onVerified: () => void; onUsePasskey: (() => void) | undefined };

export function AuthenticatorStep({ onVerified, onUsePasskey }: Props) {
  const { t } = useTranslation("settings");
  const { colorScheme } = useColorMode();
  const { verifyTotp } = useSecondFactor();
  const entry = useCodeEntry({
    size: TOTP_DIGITS,
    check: async (code) => PROBLEMS[await verifyTotp(code)],
    // The check fails if the stored secret can't be read, which is as bad as having none.
    whenCheckFails: PROBLEMS.missing,
    onCorrect: onVerified,
    keepsEdits: true,
    keepsProblem: true,
  });
  const title = t("twoFactor.step.enterCode");
  return (
    <View style={styles.step}>
      <Text variant="body" style={[styles.title, { color: colorScheme.lightestGray }]}>
        {title}
      </Text>
      <CodeEntry entry={entry} label={title} correctText={t("twoFactor.step.verified")} />
      {onUsePasskey && (
        <StepLink onPress={onUsePasskey}>{t("twoFactor.step.useCrossDeviceInstead")}</StepLink>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  step: { gap: 16, alignItems: "center" },
  title: { textAlign: "center" },
});
