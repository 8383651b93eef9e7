import { useState } from "react";
import { StyleSheet, View } from "react-native";
import { withAsciiDigits } from "@/base/amounts/asciiDigits";
import { timeLeft } from "@/base/async/timeLeft";
import { useCountdown } from "@/base/async/useCountdown";
import { useLatestOnly } from "@/base/async/useLatestOnly";
import { isTimeoutError } from "@/base/errors/connectionErrors";
import { queryClient } from "@/base/query/queryClient";
import { toast } from "@/base/toast/toast";
import { useTranslation } from "@/i18n/useTranslation";
import { Button } from "@/ui/buttons/Button";
import { OutlinedButton } from "@/ui/buttons/OutlinedButton";
import { CountdownButton } from "@/ui/buttons/CountdownButton";
import { FieldMessage } from "@/ui/fields/FieldMessage";
import { TextField } from "@/ui/fields/TextField";
import { Text } from "@/ui/text/Text";
import { brelRequestEmailOTP, brelVerifyEmailOTP } from "../client/cardCalls";
import { brelCardBaseURL, brelFailure, withDetail } from "../client/cardClient";
import { BREL_CARD } from "../client/cardQueries";
import { useBrelCardStore } from "../client/useBrelCardStore";
import { FormRow } from "../components/FormRow";
import { Hint, Section } from "../components/Section";

const EMAIL_PATTERN = /^[^\s@]+@[^\s@]+\.[^\s@]+$/;
const RESEND_DELAY_SECONDS = 60;
const MIN_CODE_LENGTH = 4;

type Props = {
  /** Whether the user is switching from the current account to another one. */
  changingEmail?: boolean;
  /** Called once the new login is in the store. */
  onSignedIn: () => void;
};

/** Signs the user in to the card service with a code that's sent to their email address. */
export function BrelCardSignIn({ changingEmail = false, onSignedIn }: Props) {
  const { t } = useTranslation("card");
  const [email, setEmail] = useState("");
  const [code, setCode] = useState("");
  const [isCodeStage, setIsCodeStage] = useState(false);
  const [busy, setBusy] = useState<"send" | "verify">();
  const [error, setError] = useState<string>();
  const [requestedAt, setRequestedAt] = useState<Partial<Record<string, number>>>({});
  const cooldown = useCountdown();
  const turns = useLatestOnly();
  const trimmedEmail = email.trim();
  const isEmailValid = EMAIL_PATTERN.test(trimmedEmail);

  const send = async () => {
    if (!isEmailValid || busy || (isCodeStage && cooldown.seconds > 0)) return;
    const name = trimmedEmail.toLowerCase();
    if (!isCodeStage && timeLeft(RESEND_DELAY_SECONDS * 1000, requestedAt[name] ?? 0) > 0) {
      toast.show({ type: "warning", text1: t("signIn.errCooldown"), position: "bottom" });
      return;
    }
    const isShown = turns.begin();
    setBusy("send");
    setError(undefined);
    try {
      await brelRequestEmailOTP(trimmedEmail);
      if (!isShown()) return;
      setRequestedAt((all) => ({ ...all, [name]: Date.now() }));
      setIsCodeStage(true);
      cooldown.start(RESEND_DELAY_SECONDS);
    } catch (failure) {
      const isTooSoon = brelFailure(failure).status === 429;
      setError(isTooSoon ? t("signIn.errCooldown") : withDetail(t("signIn.errSend"), failure));
      // A slow service may still send the code.
      if (isTimeoutError(failure)) setIsCodeStage(true);
    }
    if (isShown()) setBusy(undefined);
  };

  const canVerify = code.length >= MIN_CODE_LENGTH && !busy;
  const verify = async () => {
    if (!canVerify) return;
    const baseUrl = brelCardBaseURL();
    const isLatest = turns.begin();
    const isCurrent = () => isLatest() && brelCardBaseURL() === baseUrl;
    setBusy("verify");
    setError(undefined);
    try {
      const tokens = await brelVerifyEmailOTP(trimmedEmail, code);
      if (isCurrent()) {
        // Data of the previous account must not show up under the new one.
        const all = { queryKey: [BREL_CARD] };
        await queryClient.cancelQueries(all);
        if (isCurrent()) {
          queryClient.removeQueries(all);
          const { access_token: accessToken, refresh_token: refreshToken } = tokens;
          const session = { email: trimmedEmail, accessToken, refreshToken, baseUrl };
          useBrelCardStore.getState().setSession(session);
          onSignedIn();
        }
      }
    } catch (failure) {
      const isWrong = brelFailure(failure).status === 401;
      setError(isWrong ? t("signIn.errCode") : withDetail(t("signIn.errVerify"), failure));
    }
    if (isLatest()) setBusy(undefined);
  };

  const startOver = () => {
    setIsCodeStage(false);
    setCode("");
    setError(undefined);
  };

  return (
    <Section title={t(changingEmail ? "signIn.switchEmail" : "signIn.title")}>
      <Text variant="body">{t(changingEmail ? "signIn.switchBody" : "signIn.body")}</Text>
      <FormRow label={t("signIn.emailLabel")}>
        <TextField
          value={email}
          onChangeText={setEmail}
          editable={!isCodeStage && !busy}
          aria-label={t("signIn.emailLabel")}
          placeholder="name@example.com"
          keyboardType="email-address"
          autoComplete="email"
          autoCapitalize="none"
          autoCorrect={false}
          onSubmitEditing={() => !isCodeStage && void send()}
        />
      </FormRow>
      {isCodeStage && (
        <>
          <FormRow label={t("signIn.codeLabel")}>
            <View style={styles.code}>
              <TextField
                autoFocus
                value={code}
                onChangeText={(typed) => setCode(withAsciiDigits(typed).replace(/\D/g, ""))}
                aria-label={t("signIn.codeLabel")}
                placeholder="123456"
                keyboardType="number-pad"
                autoComplete="one-time-code"
                onSubmitEditing={() => void verify()}
                style={styles.codeField}
              />
              <CountdownButton
                color="ghost"
                seconds={cooldown.seconds}
                caption={t("signIn.resendAction")}
                restingCaption={t("signIn.resendWait", { seconds: cooldown.seconds })}
                loading={busy === "send"}
                disabled={busy !== undefined}
                onPress={() => void send()}
              />
            </View>
          </FormRow>
          <Hint>{t("signIn.spamHint")}</Hint>
        </>
      )}
      {error && <FieldMessage>{error}</FieldMessage>}
      {isCodeStage ? (
        <>
          <Button disabled={!canVerify} loading={busy === "verify"} onPress={() => void verify()}>
            {t(changingEmail ? "signIn.switchVerify" : "signIn.verify")}
          </Button>
          <OutlinedButton frame="neutral" disabled={busy !== undefined} onPress={startOver}>
            {t("signIn.changeEmail")}
          </OutlinedButton>
        </>
      ) : (
        <Button
          disabled={!isEmailValid || busy !== undefined}
          loading={busy === "send"}
          onPress={() => void send()}
        >
          {t("signIn.send")}
        </Button>
      )}
    </Section>
  );
}

const styles = StyleSheet.create({
  code: { flexDirection: "row", alignItems: "center", gap: 8 },
  codeField: { flex: 1, minWidth: 0, fontFamily: "IBMPlexMono", letterSpacing: 2 },
});
