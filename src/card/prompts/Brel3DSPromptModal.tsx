/*
 * Renders one card prompt as a dialog, without any state of its own about the answer. The prompt's
 * type picks between a code to copy and a question with two buttons; the parent sends the answer
 * and passes back its progress, its error and whether the prompt is over. While an answer is on
 * its way, neither the buttons nor closing the dialog has any effect.
 */
import { format } from "date-fns/format";
import { StyleSheet, View } from "react-native";
import { toDate } from "@/base/dates/txDateTime";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { Button } from "@/ui/buttons/Button";
import { useButtonPair } from "@/ui/buttons/useButtonPair";
import { FieldMessage } from "@/ui/fields/FieldMessage";
import { PAYMENT_SHIELD_MS, Shield } from "@/ui/layer/Shield";
import { SummaryRow } from "@/ui/summary/SummaryRow";
import { Text } from "@/ui/text/Text";
import type { Brel3DSPrompt } from "../client/cardSchemas";
import { FormDialog } from "../components/FormDialog";

type Props = {
  prompt: Brel3DSPrompt;
  /**
   * The answer being sent, or undefined when the user is free to choose.
   */
  pendingDecision: "approve" | "reject" | undefined;
  /**
   * Set after a failed answer has shown that the prompt is over. It doesn't follow the clock,
   * since the hook that supplies the prompts removes those whose time has passed.
   */
  expired: boolean;
  error: string | undefined;
  onRespond: (approve: boolean) => void;
  onDismiss: () => void;
};

/**
 * Types that only show a value to the user. They never get the approve and reject buttons.
 */
const CODES = ["otp", "url", "activation"];

/** Shows a code for the store, or asks the user to approve a purchase. */
export function Brel3DSPromptModal({
  prompt,
  pendingDecision,
  expired,
  error,
  onRespond,
  onDismiss,
}: Props) {
  const { t } = useTranslation("card");
  const { colorScheme } = useColorMode();
  const pair = useButtonPair();
  // " OTP " becomes "otp". A missing type becomes an empty string, which is neither a code nor a
  // question, so the dialog then has the approval texts but only a close button.
  const kind = (prompt.prompt_type ?? "").trim().toLowerCase();
  const isCode = CODES.includes(kind);
  // Once the prompt is over, the two answers give way to the close button, so that no further
  // answer can be sent.
  const isQuestion = kind === "approve" && !expired;
  const { created_at: created = "", currency = "", amount } = prompt;
  // If the text can't be parsed, the time row below shows it as received.
  const time = toDate(created);
  // Disables both buttons, although only the pressed one shows that it's loading. Otherwise the
  // user could try to send the opposite answer meanwhile.
  const isAnswering = pendingDecision !== undefined;
  const buttons = isQuestion ? (
    <View style={pair.row}>
      <Button
        color="darker"
        disabled={isAnswering}
        loading={pendingDecision === "reject"}
        onPress={() => onRespond(false)}
        style={pair.button}
      >
        {t("threeDS.reject")}
      </Button>
      <Button
        disabled={isAnswering}
        loading={pendingDecision === "approve"}
        onPress={() => onRespond(true)}
        style={pair.button}
      >
        {t("threeDS.approve")}
      </Button>
    </View>
  ) : (
    <Button onPress={onDismiss}>{t("threeDS.close")}</Button>
  );
  // Closing is ignored during an answer, so the prompt stays in view until its outcome or error is
  // known.
  return (
    <FormDialog
      visible
      title={t(isCode ? "threeDS.otpTitle" : "threeDS.approveTitle")}
      onClose={() => !isAnswering && onDismiss()}
      shieldMs={PAYMENT_SHIELD_MS}
      buttons={
        <>
          {buttons}
          {/* If a new prompt replaces this one, users who keep tapping must not answer it. */}
          <Shield key={prompt.auth_id} ms={PAYMENT_SHIELD_MS} />
        </>
      }
    >
      <Text variant="body">{t(isCode ? "threeDS.otpSubtitle" : "threeDS.approveSubtitle")}</Text>
      {isCode && prompt.display_value && (
        <View style={[styles.code, { borderColor: colorScheme.primary }]}>
          <Text variant="caption">{t("threeDS.yourCode")}</Text>
          <Text selectable style={[styles.digits, { color: colorScheme.lightestGray }]}>
            {prompt.display_value}
          </Text>
        </View>
      )}
      <View>
        {prompt.merchant_name && (
          <SummaryRow label={t("threeDS.merchant")} value={prompt.merchant_name} />
        )}
        {amount && <SummaryRow label={t("threeDS.amount")} value={`${amount} ${currency}`} />}
        {prompt.masked_card_number && (
          <SummaryRow mono label={t("threeDS.card")} value={prompt.masked_card_number} />
        )}
        <SummaryRow
          label={t("threeDS.time")}
          value={time ? format(time, "dd MMM yyyy HH:mm:ss") : created}
        />
      </View>
      {error && <FieldMessage>{error}</FieldMessage>}
    </FormDialog>
  );
}

const styles = StyleSheet.create({
  code: { alignItems: "center", gap: 4, padding: 16, borderWidth: 1, borderRadius: 12 },
  digits: { fontFamily: "IBMPlexMono_500", fontSize: 30, lineHeight: 38, letterSpacing: 4 },
});
