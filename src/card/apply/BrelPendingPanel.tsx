import { useState } from "react";
import type { TextKey } from "@/i18n/keys";
import { useTranslation } from "@/i18n/useTranslation";
import { Button } from "@/ui/buttons/Button";
import { FieldMessage } from "@/ui/fields/FieldMessage";
import { SummaryRow } from "@/ui/summary/SummaryRow";
import { Text } from "@/ui/text/Text";
import type { BrelCardApplication } from "../client/cardSchemas";
import { brelCheckApplication } from "../client/cardCalls";
import { brelFailure, withDetail } from "../client/cardClient";
import { Hint, Section } from "../components/Section";

/**
 * If the service gives one of these reasons, only the issuer knows the outcome. For any other reason, the panel says
 * that the application is still in progress.
 */
const PENDING_REASON_KEYS: Partial<Record<string, TextKey>> = {
  "provider outcome unknown; awaiting reconciliation": "card:pending.reasonUnknown",
  "provider result could not be recorded; awaiting reconciliation": "card:pending.reasonUnknown",
  "provider returned no application result": "card:pending.reasonUnknown",
  "provider returned an unsupported application status": "card:pending.reasonUnknown",
  "provider success did not include a card": "card:pending.reasonUnknown",
};

type Props = { application: BrelCardApplication; onChecked: () => void };

/** An application that the issuer hasn't decided on yet. */
export function BrelPendingPanel({ application, onChecked }: Props) {
  const { t } = useTranslation("card");
  const [isChecking, setIsChecking] = useState(false);
  const [error, setError] = useState<string>();
  const { application_id: id, status = "", reason, reference } = application;
  const isInProgress = status === "pending" || status === "unknown";

  const handleCheck = async () => {
    if (isChecking) return;
    setIsChecking(true);
    setError(undefined);
    try {
      await brelCheckApplication(id);
      onChecked();
    } catch (failure) {
      const isInconclusive = [502, 503].includes(brelFailure(failure).status ?? 0);
      setError(
        isInconclusive
          ? t("pending.checkInconclusive")
          : withDetail(t("pending.errCheck"), failure),
      );
    }
    setIsChecking(false);
  };
  return (
    <Section title={t("cards.applicationOpen")}>
      <SummaryRow
        label={t("pending.status")}
        value={isInProgress ? t("pending.statusProcessing") : status}
      />
      <SummaryRow mono label={t("pending.reference")} value={reference ?? id} />
      {reason && (
        <Text variant="body">
          {t(PENDING_REASON_KEYS[reason.trim()] ?? "card:pending.reasonPending")}
        </Text>
      )}
      <Hint>{t("pending.note")}</Hint>
      {error && <FieldMessage>{error}</FieldMessage>}
      <Button loading={isChecking} onPress={() => void handleCheck()}>
        {t("pending.check")}
      </Button>
    </Section>
  );
}
