import type { InfiniteData } from "@tanstack/react-query";
import { queryClient } from "@/base/query/queryClient";
import { replaceCard } from "../cards/useBrelFreezeCard";
import { brelRefreshCardBalance, brelRefreshDeposits } from "../client/cardCalls";
import { BREL_CARD, refreshBrel } from "../client/cardQueries";

/** Who had read far back would wait for all those pages. */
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

/** What the user's own pull asks for: also that the service looks at the chain and at the card's balance. */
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
