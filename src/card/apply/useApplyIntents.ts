import { BREL_APPLY_PENDING } from "../client/answers";
import { brelListApplyIntents } from "../client/cardCalls";
import { useBrelCardBaseURL, useBrelCardSession } from "../client/cardClient";
import { CARD_FAST_POLL_MS, CARD_POLL_MS, useBrelQuery } from "../client/cardQueries";

export const applyIntentsKey = (email: string | undefined, baseUrl: string) =>
  ["applyIntents", email, baseUrl] as const;

/** The requests for a card that wait for their deposit. The first one is the open one. */
export function useApplyIntents({ enabled, isActive }: { enabled: boolean; isActive: boolean }) {
  const email = useBrelCardSession()?.email;
  return useBrelQuery({
    key: applyIntentsKey(email, useBrelCardBaseURL()),
    read: () => brelListApplyIntents([BREL_APPLY_PENDING]),
    enabled,
    isActive,
    every: (intents) =>
      intents?.some((intent) => !intent.deposit_detected) ? CARD_FAST_POLL_MS : CARD_POLL_MS,
  });
}
