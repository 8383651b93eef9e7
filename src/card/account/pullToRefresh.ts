import type { InfiniteData } from "@tanstack/react-query";
import { queryClient } from "@/base/query/queryClient";
import { replaceCard } from "../cards/useBrelFreezeCard";
import { brelRefreshCardBalance, brelRefreshDeposits } from "../client/cardCalls";
import { BREL_CARD, refreshBrel } from "../client/cardQueries";

/**
 * Keeps only the first page of each history, so that users who have scrolled far back don't have to wait for all pages
 * to reload.
 */
function trimToFirstPages(): void {
  queryClient.setQueriesData<InfiniteData<unknown>>(
    { queryKey: [BREL_CARD, "transactions"] },
    (data) => data && { pages: data.pages.slice(0, 1), pageParams: data.pageParams.slice(0, 1) },
  );
}

async function checkForDeposits(): Promise<void> {
  try {
    await brelRefreshDeposits();
  } catch {
    return;
  }
  for (const name of ["balances", "applyIntents", "intents"]) void refreshBrel(name);
}

/**
 * Refreshes the card's data when the user pulls the page down. The service also checks for new deposits and updates the
 * card's balance.
 */
export async function refreshCardData(email: string | undefined, cardId?: string): Promise<void> {
  trimToFirstPages();
  if (email) void checkForDeposits();
  if (cardId) {
    await brelRefreshCardBalance(cardId).then(
      (card) => replaceCard(email, card),
      () => undefined,
    );
  }
  await refreshBrel();
}
