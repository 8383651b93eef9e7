/*
 * Renders the two stages that follow a submission: the face scan and the wait for a decision.
 * Neither section has state of its own. Both read the check object that the caller passes in, so
 * one running action disables the buttons of both sections.
 */
import type { ReactNode } from "react";
import { StyleSheet } from "react-native";
import { useTranslation } from "@/i18n/useTranslation";
import { Button } from "@/ui/buttons/Button";
import { CountdownButton } from "@/ui/buttons/CountdownButton";
import { FieldMessage } from "@/ui/fields/FieldMessage";
import { Text } from "@/ui/text/Text";
import { Hint, Section } from "../components/Section";
import type { TevauCheck } from "./useTevauCheck";

/**
 * The numbers come from the position in this list, so the first step is shown as "1. ". Reordering
 * the keys renumbers them.
 */
const STEPS = ["kycStatus.step1", "kycStatus.step2", "kycStatus.step3"] as const;

/** Explains the face scan, and opens the issuer's page for it. */
export function LivenessSection({ check }: { check: TevauCheck }) {
  const { t } = useTranslation("card");
  // `busy` names the running action and is undefined if there is none. Any action disables the
  // button, but it only spins for "liveness" or after the scan, while the result is awaited.
  const { busy, isAfterScan, isRetrying, linkError, isPageReady, scan } = check;
  return (
    <Section title={t("kycStatus.livenessTitle")}>
      <Text variant="body">{t("kycStatus.livenessWhat")}</Text>
      {STEPS.map((step, index) => (
        <Text key={step} variant="body" style={styles.step}>
          {`${index + 1}. ${t(step)}`}
        </Text>
      ))}
      <Hint>{t("kycStatus.livenessTips")}</Hint>
      {linkError && <FieldMessage>{linkError}</FieldMessage>}
      {isPageReady && <FieldMessage tone="warning">{t("own:pageReady")}</FieldMessage>}
      <Button
        disabled={busy !== undefined || isAfterScan}
        loading={busy === "liveness" || isAfterScan}
        onPress={scan}
      >
        {t("kyc.livenessButton")}
      </Button>
      {(isAfterScan || isRetrying) && <Hint>{t("kycStatus.checking")}</Hint>}
    </Section>
  );
}

/**
 * isFetching is for a second issuer whose status is loading at the same time. BrelIdentityFlow
 * passes Dezivu's, and BrelKycFlow leaves it out.
 */
type ReviewProps = { check: TevauCheck; isFetching?: boolean; children?: ReactNode };

/** During a review, all the user can do is check the status. */
export function ReviewSection({ check, isFetching = false, children }: ReviewProps) {
  const { t } = useTranslation("card");
  // A running face scan request disables the button without a spinner, because `busy` is then
  // "liveness" and not "check".
  const { busy, restSeconds } = check;
  return (
    <Section>
      {children}
      {check.isStillPending && <Text variant="body">{t("kycStatus.stillPending")}</Text>}
      <CountdownButton
        color="darker"
        seconds={restSeconds}
        caption={t("kyc.check")}
        restingCaption={t("kycStatus.checkAgainIn", { seconds: restSeconds })}
        loading={busy === "check" || isFetching}
        disabled={busy !== undefined || isFetching}
        onPress={check.check}
      />
    </Section>
  );
}

const styles = StyleSheet.create({ step: { paddingLeft: 4 } });
