import { queryClient } from "@/base/query/queryClient";
import type { BrelCardEntry } from "./cardSchemas";
import { brelGetCards } from "./cardCalls";
import { BREL_CARD, refreshBrel } from "./cardQueries";

/** The user's cards, as last reported by the service. */
export type CardList = {
  entries: readonly BrelCardEntry[];
  /**
   * Set if a card was ordered, or even paid for, after this list was requested, so it may be missing. Cleared when the
   * list is loaded again.
   */
  lacks?: "a card" | "a paid card";
};

export const cardsKey = (email: string | undefined, baseUrl: string) =>
  ["cards", email, baseUrl] as const;

export const fetchCards = async (): Promise<CardList> => ({ entries: await brelGetCards() });

/** Changes the cached list of cards. Responses to requests made before the change are ignored. */
export async function updateCachedCards(
  key: ReturnType<typeof cardsKey>,
  change: (list: CardList) => CardList,
): Promise<void> {
  const queryKey = [BREL_CARD, ...key];
  await queryClient.cancelQueries({ queryKey });
  queryClient.setQueryData<CardList>(queryKey, (list) => list && change(list));
}

/** Keeps the user from ordering another card until the list has been loaded again. */
export async function markCardMissing(
  key: ReturnType<typeof cardsKey>,
  lacks: NonNullable<CardList["lacks"]>,
): Promise<void> {
  await updateCachedCards(key, (list) => ({ ...list, lacks }));
  void refreshBrel("cards");
}
