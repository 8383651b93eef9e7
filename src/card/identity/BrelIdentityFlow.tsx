/*
 * Merges the identity checks of two issuers into one screen that shows either a form or the
 * progress. Both statuses come from hooks, and an issuer that doesn't count is overwritten with a
 * passed status before anything is decided. While at least one status allows submitting, the form
 * is shown, and its answers go to the Tevau check and the query cache. Otherwise the user sees a
 * progress text, plus the face scan or the review section if a status calls for it.
 */
import { useIsFocused } from "@react-navigation/native";
import type { RefObject } from "react";
import type { ScrollView } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { queryClient } from "@/base/query/queryClient";
import type { TextKey } from "@/i18n/keys";
import { useTranslation } from "@/i18n/useTranslation";
import { QueryBoundary } from "@/ui/loading/QueryBoundary";
import { Text } from "@/ui/text/Text";
import type { BrelIssuer } from "../client/cardSchemas";
import { brelCardBaseURL, brelCardSession, brelFailure } from "../client/cardClient";
import { BREL_CARD } from "../client/cardQueries";
import { Hint, Section } from "../components/Section";
import { BrelIdentityKyc } from "./BrelIdentityKyc";
import { LivenessSection, ReviewSection } from "./CheckSections";
import { dezivuKycKey, useDezivuCheck } from "./identityQueries";
import {
  DEZIVU_IN_REVIEW,
  DEZIVU_RESUBMITTABLE,
  normalizeKycStatus,
  TEVAU_IN_REVIEW,
  TEVAU_LIVENESS,
  TEVAU_RESUBMITTABLE,
} from "./kycStatus";
import { useTevauCheck } from "./useTevauCheck";

type Props = {
  /** The issuer of the user's next card. */
  mainProvider: BrelIssuer;
  /** If set, only this issuer's check counts. Otherwise, both do. */
  mainOnly?: BrelIssuer;
  scrollRef?: RefObject<ScrollView | null>;
};

/**
 * The first match wins, so the order ranks the statuses. For example, "failed" with "pass_audit"
 * gives the rejected text, even though Dezivu has approved the user. A face scan comes before a
 * review because the user has to act on it.
 */
function progressText(tevau: string, dezivu: string): TextKey {
  if (tevau === "failed") return "card:identityKyc.statusRejected";
  if (tevau === "approved" && dezivu === "pass_audit") return "card:identityKyc.statusApproved";
  if (TEVAU_LIVENESS.includes(tevau)) return "card:identityKyc.statusLiveness";
  const isInReview = TEVAU_IN_REVIEW.includes(tevau) || DEZIVU_IN_REVIEW.includes(dezivu);
  return isInReview ? "card:identityKyc.statusInReview" : "card:identityKyc.statusNotSubmitted";
}

/** The identity checks of both issuers: submitting documents, the face scan, and the review. */
export function BrelIdentityFlow({ mainProvider, mainOnly, scrollRef }: Props) {
  const { t } = useTranslation("card");
  const { colorScheme } = useColorMode();
  const isFocused = useIsFocused();
  const dezivu = useDezivuCheck({ isActive: isFocused, isAwaited: true });
  // Dezivu's hook has to run first, because its refetch is handed to this one.
  const check = useTevauCheck({
    isFocused,
    restsWhenCovered: true,
    alsoRefresh: dezivu.refetch,
  });
  const { cardholder } = check;

  // The check that doesn't count is treated as passed.
  const tevauStatus = mainOnly === "dezivu" ? "approved" : check.status;
  const tevauReason = mainOnly === "dezivu" ? undefined : check.reason;
  // A missing answer counts as "not_submitted", whether it's still loading or has failed. If Tevau
  // is the main issuer, the boundary below doesn't wait for Dezivu, so this case does reach the
  // content.
  const dezivuStatus =
    mainOnly === "tevau"
      ? "pass_audit"
      : normalizeKycStatus(dezivu.data ? dezivu.data.kyc_status : "not_submitted");
  const dezivuReason = mainOnly === "tevau" ? undefined : dezivu.data?.reason;

  const needsTevau = TEVAU_RESUBMITTABLE.includes(tevauStatus);
  const needsDezivu = DEZIVU_RESUBMITTABLE.includes(dezivuStatus);
  const isInReview =
    TEVAU_IN_REVIEW.includes(tevauStatus) || DEZIVU_IN_REVIEW.includes(dezivuStatus);
  // "rejected" isn't listed, because its reason is passed to the form instead.
  const showsReason = tevauStatus === "failed" || tevauStatus === "liveness_failed";

  const renderContent = () => {
    // The form takes precedence: if one issuer needs documents while the other is already
    // reviewing, the user sees the form and not the review.
    if (needsTevau || needsDezivu) {
      return (
        <BrelIdentityKyc
          needsTevau={needsTevau}
          needsDezivu={needsDezivu}
          mainProvider={mainProvider}
          cardholderExists={cardholder.data?.exists ?? false}
          tevauRejected={tevauStatus === "rejected"}
          tevauReason={tevauStatus === "rejected" ? tevauReason : undefined}
          dezivuRejected={dezivuStatus === "reject"}
          dezivuReason={dezivuStatus === "reject" ? dezivuReason : undefined}
          onTevauResult={(answer) => {
            // The refetch isn't awaited, so a slow or failed one can't turn a successful
            // submission into an error.
            check.hold(answer);
            void cardholder.refetch();
          }}
          onDezivuResult={(answer) => {
            // The email address and base URL in the key keep the answers of different accounts and
            // servers apart.
            const key = dezivuKycKey(brelCardSession()?.email, brelCardBaseURL());
            queryClient.setQueryData([BREL_CARD, ...key], answer);
          }}
          scrollRef={scrollRef}
        />
      );
    }
    // Both sections can appear together, for example if Tevau waits for a face scan while Dezivu
    // is reviewing.
    return (
      <>
        <Section title={t("identityKyc.progressTitle")}>
          <Text variant="h3" style={{ color: colorScheme.lightestGray }}>
            {t(progressText(tevauStatus, dezivuStatus))}
          </Text>
          {showsReason && tevauReason && <Hint>{tevauReason}</Hint>}
        </Section>
        {TEVAU_LIVENESS.includes(tevauStatus) && <LivenessSection check={check} />}
        {isInReview && (
          <ReviewSection check={check} isFetching={dezivu.isFetching}>
            <Text variant="body">{t("identityKyc.reviewBody")}</Text>
          </ReviewSection>
        )}
      </>
    );
  };
  // If the other issuer doesn't respond, the user can still continue.
  const main = mainProvider === "dezivu" ? dezivu : cardholder;
  // Without mainOnly, the main query is only listed until it has data. After that the list is
  // empty, so a failed refetch doesn't take the content away from the user.
  return (
    <QueryBoundary
      needs={mainOnly || main.data === undefined ? [main] : []}
      describe={(error) => brelFailure(error).detail}
    >
      {renderContent()}
    </QueryBoundary>
  );
}
