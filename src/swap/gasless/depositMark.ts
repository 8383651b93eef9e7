// The saved flag that says the relay may have an order's deposit. While it's set, the wallet tracks the order and signs
// no other deposit for it.
import type { NetworkMode } from "@/base/config/networkModes";
import { saveEntry } from "@/base/storage/saveEntry";
import { isGaslessSwapPollOnly, useOtherAssetsStore } from "@/user/otherAssets/useOtherAssetsStore";
import { NOT_SAVED_CODE } from "./errorCodes";

type Place = { accountName: string; networkMode: NetworkMode; swapId: string };

/** Resolves once the flag is saved on the device. */
export async function markDeposit({ accountName, networkMode, swapId }: Place): Promise<void> {
  const { addActiveSwapId, setGaslessSwapPollOnly } = useOtherAssetsStore.getState();
  const mark = {
    read: () => isGaslessSwapPollOnly(accountName, networkMode, swapId),
    put: (isMarked = false) => setGaslessSwapPollOnly(accountName, networkMode, swapId, isMarked),
  };
  addActiveSwapId(accountName, networkMode, swapId);
  await saveEntry(useOtherAssetsStore.persist, mark, true).catch(() => {
    throw new Error(NOT_SAVED_CODE);
  });
}

export function unmarkDeposit({ accountName, networkMode, swapId }: Place): void {
  const store = useOtherAssetsStore.getState();
  store.setGaslessSwapPollOnly(accountName, networkMode, swapId, false);
  store.removeActiveSwapId(accountName, networkMode, swapId);
}
