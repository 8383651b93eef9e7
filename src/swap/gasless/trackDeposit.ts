import type { NetworkMode } from "@/base/config/networkModes";
import { useOtherAssetsStore } from "@/user/otherAssets/useOtherAssetsStore";

/** Marks that the relay may have the order's deposit, and takes the mark away again. */
export function trackDeposit(
  accountName: string,
  networkMode: NetworkMode,
  swapId: string,
  isTracked: boolean,
): void {
  const store = useOtherAssetsStore.getState();
  store.setGaslessSwapPollOnly(accountName, networkMode, swapId, isTracked);
  if (isTracked) store.addActiveSwapId(accountName, networkMode, swapId);
  else store.removeActiveSwapId(accountName, networkMode, swapId);
}
