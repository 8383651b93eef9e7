// From a filled-in form to the order's own screen. A sell is written down before that opens: one that is cut off is
// opened again, and no second order is made.
import { SwapNvtPaymentError } from "../payment/tokenPaymentRules";
import { useSwapNvtPaymentStore, type SwapNvtSellDraft } from "../payment/useSwapNvtPaymentStore";
import type { OtherAssetsSwapProgressParams } from "../progress/useSwapProgress";
import {
  findSellDraft,
  isStillOwner,
  makeSwapOrder,
  sellDraftOf,
  type SwapOwner,
  type SwapWish,
} from "./createOrder";
import { tellOfLeftFailure, tellOfLeftOrder } from "./leftOrder";

export type FormExit = {
  /** The form is still there and in front. */
  isInFront: () => boolean;
  openProgress: (params: OtherAssetsSwapProgressParams) => void;
};

/** Whether an order may still open its screen. */
const mayOpen = (owner: SwapOwner, { isInFront }: FormExit) => isStillOwner(owner) && isInFront();

function progressParamsOf({ swapId, nvtIdentifier, nvtSymbol, gasless }: SwapNvtSellDraft) {
  return { swapId, nvtIdentifier, nvtSymbol, ...(gasless && { gasless }) };
}

async function stage(draft: SwapNvtSellDraft): Promise<void> {
  const { persist } = useSwapNvtPaymentStore;
  if (!persist.hasLoaded()) throw new SwapNvtPaymentError("storage");
  await useSwapNvtPaymentStore.getState().stageSell(draft);
}

const clear = ({ scope, swapId }: SwapNvtSellDraft) =>
  useSwapNvtPaymentStore.getState().clearSellDraft(scope.networkMode, scope.accountAddress, swapId);

const LOADING_MS = 3000;

/**
 * A sell that was made before, and whose screen has never opened, comes before any other. Resolves to nothing when
 * there is none, else to whether its screen was opened.
 */
export async function resumeSell(owner: SwapOwner, exit: FormExit): Promise<boolean | undefined> {
  // The code of the store may have come with this very press.
  const hasLoaded = await useSwapNvtPaymentStore.persist.whenLoaded(LOADING_MS);
  if (!hasLoaded) throw new SwapNvtPaymentError("storage");
  const draft = findSellDraft(owner);
  if (!draft) return undefined;
  await stage(draft);
  if (!mayOpen(owner, exit)) return false;
  exit.openProgress(progressParamsOf(draft));
  await clear(draft);
  return true;
}

type Terms = {
  /** Of a sell: the token's network fee, and its decimals. */
  fee?: string;
  decimals: number;
  transferGasless?: OtherAssetsSwapProgressParams["transferGasless"];
};

/**
 * Makes the order; resolves to whether its screen was opened. It opens only for somebody who is still there: whoever has
 * left finds the order in his list, and his next sell is a new one.
 */
export async function placeOrder(
  owner: SwapOwner,
  wish: SwapWish,
  { fee, decimals, transferGasless }: Terms,
  exit: FormExit,
): Promise<boolean> {
  const isSell = wish.direction === "sell_nvt";
  let hasOrder = false;
  try {
    const answer = await makeSwapOrder(owner, wish);
    hasOrder = true;
    const draft = sellDraftOf(owner, wish, answer, { fee, decimals });
    if (isSell) await stage(draft);
    const mayOpenNow = mayOpen(owner, exit);
    if (mayOpenNow) {
      const start = progressParamsOf({
        ...draft,
        gasless: transferGasless ? undefined : draft.gasless,
      });
      exit.openProgress({ ...start, ...(transferGasless && { transferGasless }) });
    } else if (isStillOwner(owner)) tellOfLeftOrder();
    if (isSell) await clear(draft);
    return mayOpenNow;
  } catch (failure) {
    if (mayOpen(owner, exit)) throw failure;
    if (isStillOwner(owner)) {
      if (hasOrder) tellOfLeftOrder();
      else tellOfLeftFailure(failure);
    }
    return false;
  }
}
