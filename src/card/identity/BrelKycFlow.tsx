/*
 * Takes the user through Tevau's check alone, with the status deciding what is on the screen. A
 * status that allows submitting shows the form, preceded by the rejection if there was one. Any
 * other status shows a text, and below it the face scan or the review if it applies. Submitting
 * hands the answer to the check and refetches the cardholder, so the screen moves on through the
 * status and not through navigation.
 */
import { useIsFocused } from "@react-navigation/native";
import type { RefObject } from "react";
import type { ScrollView } from "react-native";
import type { TextKey } from "@/i18n/keys";
import { useTranslation } from "@/i18n/useTranslation";
import { Button } from "@/ui/buttons/Button";
import { QueryBoundary } from "@/ui/loading/QueryBoundary";
import { SummaryRow } from "@/ui/summary/SummaryRow";
import { Text } from "@/ui/text/Text";
import { brelFailure } from "../client/cardClient";
import { Hint, Section } from "../components/Section";
import { BrelKycSection } from "./BrelKycSection";
import { LivenessSection, ReviewSection } from "./CheckSections";
import { TEVAU_IN_REVIEW, TEVAU_LIVENESS, TEVAU_RESUBMITTABLE } from "./kycStatus";
import { useTevauCheck } from "./useTevauCheck";

/**
 * Both liveness statuses share a text, since the user has to do the same thing. A status without
 * an entry falls back to the "unknown" text, so a new one from the server doesn't break the
 * screen.
 */
const TEXTS: Partial<Record<string, TextKey>> = {
  submitting: "card:kycStatus.submitting",
  pending: "card:kycStatus.pending",
  liveness_required: "card:kycStatus.livenessRequired",
  liveness_failed: "card:kycStatus.livenessRequired",
  approved: "card:kycStatus.approved",
  failed: "card:kycStatus.failed",
};

/**
 * Without onDone, an approved user sees the status, but no button to continue.
 */
type Props = { onDone?: () => void; scrollRef?: RefObject<ScrollView | null> };

/** Tevau's identity check, on its own screen. */
export function BrelKycFlow({ onDone, scrollRef }: Props) {
  const { t } = useTranslation("card");
  // No alsoRefresh here, unlike in BrelIdentityFlow, because only one issuer is involved.
  const check = useTevauCheck({ isFocused: useIsFocused(), restsWhenCovered: false });
  const { cardholder, status, reason } = check;
  // Used in both branches: below the rejection title, or below the status text.
  const why = reason && <SummaryRow label={t("kycStatus.reason")} value={reason} />;
  return (
    <QueryBoundary needs={[cardholder]} describe={(error) => brelFailure(error).detail}>
      {TEVAU_RESUBMITTABLE.includes(status) ? (
        <>
          {status === "rejected" && <Section title={t("kycStatus.rejected")}>{why}</Section>}
          <BrelKycSection
            scrollRef={scrollRef}
            onSubmitted={(answer) => {
              check.hold(answer);
              void cardholder.refetch();
            }}
          />
        </>
      ) : (
        <>
          <Section title={t("kycStatus.title")}>
            <Text variant="body">{t(TEXTS[status] ?? "card:kycStatus.unknown")}</Text>
            {why}
            {status === "failed" && <Hint>{t("kycStatus.failedHint")}</Hint>}
            {status === "approved" && onDone && (
              <Button onPress={onDone}>{t("kycStatus.continue")}</Button>
            )}
          </Section>
          {TEVAU_LIVENESS.includes(status) && <LivenessSection check={check} />}
          {TEVAU_IN_REVIEW.includes(status) && <ReviewSection check={check} />}
        </>
      )}
    </QueryBoundary>
  );
}
