// The status of a user's identity checks at the two card issuers.
import type { BrelIssuer } from "../client/cardSchemas";

export const TEVAU_RESUBMITTABLE = ["", "not_submitted", "rejected"];
export const DEZIVU_RESUBMITTABLE = ["", "not_submitted", "reject"];
export const TEVAU_LIVENESS = ["liveness_required", "liveness_failed"];
export const TEVAU_IN_REVIEW = ["submitting", "pending"];
export const DEZIVU_IN_REVIEW = ["submitting", "wait_audit", "under_review"];
/** These don't change by themselves anymore. */
export const TEVAU_SETTLED = ["approved", "rejected", "failed"];
export const DEZIVU_SETTLED = ["pass_audit", "reject"];

export const normalizeKycStatus = (value: string | null | undefined): string =>
  (value ?? "").trim().toLowerCase();

/** Whether the user has been approved by the issuer of their next card. */
export const mainKycApproved = (
  mainProvider: BrelIssuer,
  tevauStatus: string,
  dezivuStatus: string,
): boolean =>
  mainProvider === "dezivu" ? dezivuStatus === "pass_audit" : tevauStatus === "approved";

const isNew = (status: string) => status === "" || status === "not_submitted";

/** True if nothing was ever submitted to either issuer, so that one form can serve both. */
export const isFirstTimeKyc = (
  tevauStatus: string,
  tevauReason: string | undefined,
  dezivuStatus: string,
): boolean => isNew(tevauStatus) && !tevauReason?.trim() && isNew(dezivuStatus);

type Steps = Partial<Record<BrelIssuer, () => Promise<unknown>>>;

/** Ignores errors from the other issuer, since the user can get a card without it. */
export async function submitMainFirst(mainProvider: BrelIssuer, steps: Steps): Promise<void> {
  const other = mainProvider === "dezivu" ? "tevau" : "dezivu";
  await steps[mainProvider]?.();
  await steps[other]?.().catch(() => undefined);
}
