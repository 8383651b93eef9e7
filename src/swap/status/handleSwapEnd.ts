import { useAirdropStore } from "@/otherassets/store/useAirdropStore";
import { isActiveSwap, useOtherAssetsStore } from "@/user/otherAssets/useOtherAssetsStore";
import type { DepositPlace } from "../payment/knownDeposit";
import { retireDeposit } from "../payment/syncDeposit";
import {
  isSwapGaslessFailedBeforeBroadcast,
  isSwapPayoutComplete,
  isSwapStageSettled,
  type SwapOrder,
} from "../relay/order";

/** Call this whenever an order has loaded. Removes the order from the account's active swaps once it has ended. */
export function handleSwapEnd(accountName: string, place: DepositPlace, order: SwapOrder): void {
  const { swap_id: swapId, status } = order;
  const { networkMode } = place;
  const isSettled = isSwapStageSettled(status);
  if (!accountName || !(isSettled || isSwapGaslessFailedBeforeBroadcast(order))) return;
  const swaps = useOtherAssetsStore.getState();
  if (isSwapPayoutComplete(status)) {
    useAirdropStore.getState().addPendingSwapId(accountName, networkMode, swapId);
    // The banner of an old swap must not come back just because the user looks at the swap.
    if (isActiveSwap(accountName, networkMode, swapId)) {
      swaps.setLastCompletedSwapId(accountName, networkMode, swapId);
    }
  }
  swaps.removeActiveSwapId(accountName, networkMode, swapId);
  swaps.setGaslessSwapPollOnly(accountName, networkMode, swapId, false);
  if (isSettled) {
    retireDeposit(place, order).catch((error: unknown) => {
      console.warn("[swap] Couldn't clean up after a settled order's deposit:", error);
    });
  }
}
