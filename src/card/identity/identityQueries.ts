// What the service knows about the user's identity checks. The card tab and the forms share these queries.
import type { BrelCardholder, BrelDezivuCheck } from "../client/cardSchemas";
import { brelDezivuKycStatus, brelGetCardholder } from "../client/cardCalls";
import { useBrelCardBaseURL, useBrelCardSession } from "../client/cardClient";
import { CARD_POLL_MS, retryUnlessSignedOut, useBrelQuery } from "../client/cardQueries";
import { DEZIVU_SETTLED, normalizeKycStatus, TEVAU_SETTLED } from "./kycStatus";

type Options = {
  enabled?: boolean;
  isActive?: boolean;
  /** Polls until the issuer has decided. */
  isAwaited?: boolean;
  /**
   * With `isAwaited`, keeps polling even if the loaded status is final. Set this if a newer response says that the
   * check is still open.
   */
  isOpen?: boolean;
};

export const dezivuKycKey = (email: string | undefined, baseUrl: string) =>
  ["dezivuKyc", email, baseUrl] as const;

export function useCardholder({ enabled = true, isActive, isAwaited, isOpen }: Options) {
  const email = useBrelCardSession()?.email;
  const isSettled = (answer: BrelCardholder | undefined) =>
    TEVAU_SETTLED.includes(answer?.cardholder?.kyc_status ?? "");
  return useBrelQuery({
    key: ["cardholder", email, useBrelCardBaseURL()],
    read: brelGetCardholder,
    enabled: enabled && email !== undefined,
    isActive,
    pollInterval: (answer) =>
      isAwaited && (isOpen || !isSettled(answer)) ? CARD_POLL_MS : undefined,
    retry: retryUnlessSignedOut,
  });
}

export function useDezivuCheck({ enabled = true, isActive, isAwaited }: Options) {
  const email = useBrelCardSession()?.email;
  const isSettled = (answer: BrelDezivuCheck | undefined) =>
    DEZIVU_SETTLED.includes(normalizeKycStatus(answer?.kyc_status));
  return useBrelQuery({
    key: dezivuKycKey(email, useBrelCardBaseURL()),
    read: brelDezivuKycStatus,
    enabled: enabled && email !== undefined,
    isActive,
    pollInterval: (answer) => (isAwaited && !isSettled(answer) ? CARD_POLL_MS : undefined),
    retry: retryUnlessSignedOut,
  });
}
