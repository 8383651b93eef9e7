// How far the two card issuers are with a person's papers.
import type { BrelIssuer } from "../client/cardSchemas";

export const TEVAU_RESUBMITTABLE = ["", "not_submitted", "rejected"];
export const DEZIVU_RESUBMITTABLE = ["", "not_submitted", "reject"];
export const TEVAU_LIVENESS = ["liveness_required", "liveness_failed"];
export const TEVAU_IN_REVIEW = ["submitting", "pending"];
export const DEZIVU_IN_REVIEW = ["submitting", "wait_audit", "under_review"];
/** Nothing changes by itself any more. */
export const TEVAU_SETTLED = ["approved", "rejected", "failed"];
export const DEZIVU_SETTLED = ["pass_audit", "reject"];

export const normalizeKycStatus = (value: string | null | undefined): string =>
  (value ?? "").trim().toLowerCase();

/** Whether the issuer of the user's cards is content. */
export const mainKycApproved = (
  mainProvider: BrelIssuer,
  tevauStatus: string,
  dezivuStatus: string,
): boolean =>
  mainProvider === "dezivu" ? dezivuStatus === "pass_audit" : tevauStatus === "approved";

const isNew = (status: string) => status === "" || status === "not_submitted";

/** Nothing was ever sent to either issuer: one form serves both. */
export const isFirstTimeKyc = (
  tevauStatus: string,
  tevauReason: string | undefined,
  dezivuStatus: string,
): boolean => isNew(tevauStatus) && !tevauReason?.trim() && isNew(dezivuStatus);

type Steps = Partial<Record<BrelIssuer, () => Promise<unknown>>>;

/** Only the main issuer's failure counts: with the other one the user can still have his card. */
export async function submitMainFirst(mainProvider: BrelIssuer, steps: Steps): Promise<void> {
  const other = mainProvider === "dezivu" ? "tevau" : "dezivu";
  await steps[mainProvider]?.();
  await steps[other]?.().catch(() => undefined);
}
