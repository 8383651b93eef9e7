// Creates an order from the form, and opens the order's screen. A sell is saved before its screen opens. If the app is
// closed in between, the next attempt opens that order instead of creating a second one.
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
  /** Whether the form is still open and focused. */
  isInFront: () => boolean;
  openProgress: (params: OtherAssetsSwapProgressParams) => void;
};

/** Whether the order's screen may still open. */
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
 * Opens the screen of an earlier sell order if that hasn't happened yet. Call this before creating a new sell. Resolves
 * to undefined if there's no such order, otherwise to whether its screen was opened.
 */
export async function resumeSell(
  owner: SwapOwner,
  callbacks: FormCallbacks,
): Promise<boolean | undefined> {
  // If this press was the first to load the store's code, its saved data may still be loading.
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
  /** For sells: the network fee, if it's paid in the token, and the token's decimals. */
  fee?: string;
  decimals: number;
  transferGasless?: OtherAssetsSwapProgressParams["transferGasless"];
};

/**
 * Creates the order, and resolves to whether its screen was opened. The screen only opens if the user is still on the
 * form. Otherwise, they'll find the order in their list, and their next sell creates a new one.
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
