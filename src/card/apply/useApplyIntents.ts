import { queryClient } from "@/base/query/queryClient";
import { BREL_APPLY_PENDING, type BrelApplyIntent } from "../client/cardSchemas";
import { brelListApplyIntents } from "../client/cardCalls";
import { useBrelCardBaseURL, useBrelCardSession } from "../client/cardClient";
import { cardsKey, markCardMissing } from "../client/cardList";
import { BREL_CARD, CARD_FAST_POLL_MS, CARD_POLL_MS, useBrelQuery } from "../client/cardQueries";
import { useBrelCardStore } from "../client/useBrelCardStore";
import { depositFor } from "../funding/fundingState";

export const applyIntentsKey = (email: string | undefined, baseUrl: string) =>
  ["applyIntents", email, baseUrl] as const;

function wasPaid(request: BrelApplyIntent) {
  const deposit = depositFor(request, useBrelCardStore.getState().applyFunding);
  return (
    request.deposit_detected || request.funded_at !== undefined || (deposit && !deposit.isOpen)
  );
}

/** Loads the pending card intents. One that has disappeared from the list is assumed to have become a card. */
export async function readApplyIntents(email: string | undefined, baseUrl: string) {
  const open = await brelListApplyIntents([BREL_APPLY_PENDING]);
  const key = [BREL_CARD, ...applyIntentsKey(email, baseUrl)];
  const before = queryClient.getQueryData<BrelApplyIntent[]>(key) ?? [];
  const gone = before.filter(({ id }) => !open.some((other) => other.id === id));
  if (gone.length > 0) {
    await markCardMissing(cardsKey(email, baseUrl), gone.some(wasPaid) ? "a paid card" : "a card");
  }
  return open;
}

/** If there are several intents, screens show only the first one. */
export function useApplyIntents({ enabled, isActive }: { enabled: boolean; isActive: boolean }) {
  const email = useBrelCardSession()?.email;
  const baseUrl = useBrelCardBaseURL();
  return useBrelQuery({
    key: applyIntentsKey(email, baseUrl),
    read: () => readApplyIntents(email, baseUrl),
    enabled,
    isActive,
    pollInterval: (intents) =>
      intents?.some((intent) => !intent.deposit_detected) ? CARD_FAST_POLL_MS : CARD_POLL_MS,
  });
}
