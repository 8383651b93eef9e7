import { messageOf } from "@/base/errors/messageOf";
import type { UserAccount } from "@/user/accounts/account";
import { brelListTopupIntents } from "../client/cardCalls";
import { BREL_INTENT_MATCHED, BREL_INTENT_PENDING } from "../client/cardSchemas";
import { useBrelCardStore } from "../client/useBrelCardStore";
import { createUnpaidCheck } from "../funding/useFundingPlugin";

/**
 * Finds out what became of a card's top-ups whose response was lost. Call this before creating a new one, since the
 * service may then close an open top-up, although it has already been paid.
 */
export async function findLostTopups(
  cardId: string,
  payer: UserAccount,
): Promise<{
  /** Why the card can't be topped up now, as a message for the user. */
  problem?: string;
  /** The IDs of all credited top-ups, lost or not. */
  credited: string[];
}> {
  if (!useBrelCardStore.getState().topupFunding) return { credited: [] };
  const topups = await brelListTopupIntents(cardId, [BREL_INTENT_PENDING, BREL_INTENT_MATCHED]);
  const open = topups.filter(({ status }) => status === BREL_INTENT_PENDING);
  const problem = await createUnpaidCheck("topupFunding")(open, payer).then(
    () => undefined,
    messageOf,
  );
  const credited = topups.filter(({ status }) => status === BREL_INTENT_MATCHED);
  return { problem, credited: credited.map(({ id }) => id) };
}
