// From a filled-in form to the order's own screen. A sell is written down before that opens: one that is cut off is
// opened again, and no second order is made.
import { SwapNvtPaymentError } from "../payment/tokenPaymentRules";
import { useSwapNvtPaymentStore, type SwapNvtSellDraft } from "../payment/useSwapNvtPaymentStore";
import type { OtherAssetsSwapProgressParams } from "../progress/useSwapProgress";
import {
  findSellDraft,
  isOwnerActive,
  makeSwapOrder,
  sellDraftOf,
  type SwapOwner,
  type SwapOrderParams,
} from "./createOrder";
import { notifyIfMaybeCreated, notifyOrderCreated } from "./orderToasts";

export type FormCallbacks = {
  /** The form is still there and in front. */
  isInFront: () => boolean;
  openProgress: (params: OtherAssetsSwapProgressParams) => void;
};

/** Whether an order may still open its screen. */
const mayOpen = (owner: SwapOwner, { isInFront }: FormCallbacks) =>
  isOwnerActive(owner) && isInFront();

function progressParamsOf({ swapId, nvtIdentifier, nvtSymbol, gasless }: SwapNvtSellDraft) {
  return { swapId, nvtIdentifier, nvtSymbol, ...(gasless && { gasless }) };
}

async function saveDraft(draft: SwapNvtSellDraft): Promise<void> {
  const { persist } = useSwapNvtPaymentStore;
  if (!persist.hasLoaded()) throw new SwapNvtPaymentError("storage");
  await useSwapNvtPaymentStore.getState().stageSell(draft);
}

const clearDraft = ({ scope, swapId }: SwapNvtSellDraft) =>
  useSwapNvtPaymentStore.getState().clearSellDraft(scope.networkMode, scope.accountAddress, swapId);

const LOAD_TIMEOUT_MS = 3000;

/**
 * A sell that was made before, and whose screen has never opened, comes before any other. Resolves to nothing when
 * there is none, else to whether its screen was opened.
 */
export async function resumeSell(
  owner: SwapOwner,
  callbacks: FormCallbacks,
): Promise<boolean | undefined> {
  // The code of the store may have come with this very press.
  const hasLoaded = await useSwapNvtPaymentStore.persist.whenLoaded(LOAD_TIMEOUT_MS);
  if (!hasLoaded) throw new SwapNvtPaymentError("storage");
  const draft = findSellDraft(owner);
  if (!draft) return undefined;
  await saveDraft(draft);
  if (!mayOpen(owner, callbacks)) return false;
  callbacks.openProgress(progressParamsOf(draft));
  await clearDraft(draft);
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
  orderParams: SwapOrderParams,
  { fee, decimals, transferGasless }: Terms,
  callbacks: FormCallbacks,
): Promise<boolean> {
  const isSell = orderParams.direction === "sell_nvt";
  let hasOrder = false;
  try {
    const answer = await makeSwapOrder(owner, orderParams);
    hasOrder = true;
    const draft = sellDraftOf(owner, orderParams, answer, { fee, decimals });
    if (isSell) await saveDraft(draft);
    const mayOpenNow = mayOpen(owner, callbacks);
    if (mayOpenNow) {
      const progressParams = progressParamsOf({
        ...draft,
        gasless: transferGasless ? undefined : draft.gasless,
      });
      callbacks.openProgress({ ...progressParams, ...(transferGasless && { transferGasless }) });
    } else if (isOwnerActive(owner)) notifyOrderCreated();
    if (isSell) await clearDraft(draft);
    return mayOpenNow;
  } catch (error) {
    if (mayOpen(owner, callbacks)) throw error;
    if (isOwnerActive(owner)) {
      if (hasOrder) notifyOrderCreated();
      else notifyIfMaybeCreated(error);
    }
    return false;
  }
}
