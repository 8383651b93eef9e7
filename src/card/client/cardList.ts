import { queryClient } from "@/base/query/queryClient";
import type { BrelCardEntry } from "./cardSchemas";
import { brelGetCards } from "./cardCalls";
import { BREL_CARD, refreshBrel } from "./cardQueries";

/** What the service has said last of the user's cards. */
export type CardList = {
  entries: readonly BrelCardEntry[];
  /** Since it was asked, a card was ordered or even paid for: the list may lack it. The next answer has it. */
  lacks?: "a card" | "a paid card";
};

export const cardsKey = (email: string | undefined, baseUrl: string) =>
  ["cards", email, baseUrl] as const;

export const fetchCards = async (): Promise<CardList> => ({ entries: await brelGetCards() });

/** An answer that was asked for before the change counts no more. */
export async function updateCachedCards(
  key: ReturnType<typeof cardsKey>,
  change: (list: CardList) => CardList,
): Promise<void> {
  const queryKey = [BREL_CARD, ...key];
  await queryClient.cancelQueries({ queryKey });
  queryClient.setQueryData<CardList>(queryKey, (list) => list && change(list));
}

/** From now on until the next answer nobody may order another card. */
export async function markCardMissing(
  key: ReturnType<typeof cardsKey>,
  lacks: NonNullable<CardList["lacks"]>,
): Promise<void> {
  await updateCachedCards(key, (list) => ({ ...list, lacks }));
  void refreshBrel("cards");
}
