// Pays an order's deposit by the method that the order was made for, and never rejects. The payment continues even if
// the user leaves the screen. An order is never paid while it's being canceled, and one that may have been paid stays
// among the active swaps.
import { PENDING_HINT, type ShowStage } from "@/otherassets/send/confirm/sendResult";
import { useOtherAssetsStore } from "@/user/otherAssets/useOtherAssetsStore";
import {
  gaslessNativeSymbol,
  shouldShowSwapGaslessErrorToast,
  swapGaslessErrorTranslationKey,
} from "../gasless/errorCodes";
import { shouldPinActiveSwapForGaslessStatus } from "../gasless/recovery";
import type { ExecutionResult } from "../gasless/useSwapGaslessExecution";
import type { DepositResult } from "../payment/depositResult";
import type { DepositPlace } from "../payment/knownDeposit";
import { payFromWallet } from "../payment/payFromWallet";
import { notifyDepositOnce } from "../payment/syncDeposit";
import { refreshKnownDeposits } from "../payment/useKnownDeposit";
import { IN_FLIGHT_STATUSES } from "../relay/gaslessDetail";
import type { SwapOrder } from "../relay/order";
import { runOrderAction } from "./runOrderAction";
import type { SwapProgress } from "./useSwapProgress";
import { nativeTermsOf } from "./useSwapWallet";

/** The order as the user confirmed it, and what this device needs to pay it. */
type ShownOrder = Pick<
  SwapProgress,
  "order" | "wallet" | "place" | "mode" | "deposit" | "relay" | "isTronWaiting"
>;
type Payable = ShownOrder & { order: SwapOrder };

type Steps = {
  /**
   * Resolves to the transaction's hash once the node has it. If that fails, resolves to undefined, and the screen says
   * why.
   */
  payInTokens: () => Promise<string | undefined>;
  /** Pays through the swap relay's forwarder. Resolves to undefined if there's no result to show. */
  forward: () => Promise<ExecutionResult | undefined>;
  readOrder: () => Promise<unknown>;
};

type PaymentCallbacks = {
  onStage: ShowStage;
  /** Called once the transfer relay has accepted the transfer. */
  onSubmitted: () => void;
  /** Called before signing, with the fee in the native coin's base units. */
  onFee: (fee: bigint) => void;
};

const NO_RESULT: DepositResult = { kind: "none" };

/** Keeps the order among the account's active swaps. */
export function pinActiveSwap(accountName: string, { networkMode, swapId }: DepositPlace): void {
  const { addActiveSwapId } = useOtherAssetsStore.getState();
  if (accountName) addActiveSwapId(accountName, networkMode, swapId);
}

/** For a payment that the order's relay doesn't know about yet. */
function reportSent({ order, wallet, place }: Payable, txHash: string | undefined) {
  pinActiveSwap(wallet.accountName, place);
  void notifyDepositOnce(wallet.accountName, place, order, txHash);
}

async function payInTokens(shown: Payable, steps: Steps): Promise<DepositResult> {
  const txHash = await steps.payInTokens();
  if (!txHash) return NO_RESULT;
  reportSent(shown, txHash);
  return { kind: "handedOver", txHash };
}

async function payNatively(shown: Payable, { onFee }: PaymentCallbacks): Promise<DepositResult> {
  const terms = nativeTermsOf(shown.wallet, shown.order);
  if (!terms) return NO_RESULT;
  const result = await payFromWallet({ ...terms, onFee });
  if (result.kind === "sent") reportSent(shown, result.txHash);
  return result;
}

async function payThroughRelay(
  { order, wallet, place, deposit, relay }: Payable,
  { readOrder }: Steps,
  { onStage, onSubmitted }: PaymentCallbacks,
): Promise<DepositResult> {
  const { accountName, network, privateKey, native } = wallet;
  if (!accountName || !network || network === "tron" || !privateKey) return NO_RESULT;
  const { asset, fee, path } = relay;
  const isFirst = path === "first";
  const isOffered = isFirst || path === "subsequent";
  const terms = asset && fee !== undefined && isOffered ? { asset, fee, isFirst } : undefined;
  const isSaved = deposit.state === "unknown" && deposit.method === "relay" && deposit.isSaved;
  if (!terms && !isSaved) return NO_RESULT;
  onStage({ step: 0, approving: terms?.isFirst, preparingGasSubsidy: terms?.isFirst });
  const module = await import("../payment/relayDeposit").catch(() => undefined);
  const result: DepositResult = module
    ? await module.payThroughTransferRelay({
        accountName,
        place: { ...place, network },
        order,
        privateKey,
        nativeSymbol: native?.symbol ?? "",
        // If the saved request has ended in the meantime, no new one may be signed until the user has confirmed its
        // cost, so don't pass any terms.
        terms: isSaved ? undefined : terms,
        onStage,
        onSubmitted,
      })
    : { kind: "failed", title: { key: "common:networkUnstable" }, mayRetry: true };
  await refreshKnownDeposits();
  if (result.kind === "sent") pinActiveSwap(accountName, place);
  if (result.kind === "failed") void readOrder();
  // An order that comes from the form keeps the fee shown there. If that fee has changed, the screen already says so.
  return result.kind === "changed" && relay.isFromForm ? NO_RESULT : result;
}

async function payByForward(
  { order, wallet, place, isTronWaiting }: Payable,
  { forward, readOrder }: Steps,
): Promise<DepositResult> {
  if (isTronWaiting) return NO_RESULT;
  const result = await forward();
  if (!result) return NO_RESULT;
  const orderQuery = readOrder();
  switch (result.kind) {
    case "uncertain":
      return NO_RESULT;
    case "busy":
      return { kind: "failed", title: PENDING_HINT, mayRetry: false };
    case "failed": {
      const { code } = result.failure;
      if (!shouldShowSwapGaslessErrorToast(code)) return NO_RESULT;
      const token = order.token.toUpperCase();
      const values = { nativeSymbol: gaslessNativeSymbol(order.chain), token };
      const title = { key: "otherAssets:swap.autoSend.submitFailed" } as const;
      const text = { key: swapGaslessErrorTranslationKey(code), values };
      // `useSwapGaslessExecution` determines what the user can do next.
      return { kind: "failed", title, text, mayRetry: false };
    }
    case "taken": {
      // The deposit counts as being sent until the order has been fetched again.
      await orderQuery;
      const { gasless_status: status, tx_hash: txHash } = result.answer;
      if (shouldPinActiveSwapForGaslessStatus(status)) pinActiveSwap(wallet.accountName, place);
      const isOver = status === "failed" && !txHash;
      const isHandedOver = isOver || IN_FLIGHT_STATUSES.includes(status);
      return isHandedOver ? { kind: "handedOver", txHash } : NO_RESULT;
    }
  }
}

export async function payDeposit(
  shown: ShownOrder,
  steps: Steps,
  callbacks: PaymentCallbacks,
): Promise<DepositResult> {
  const { order, mode, place } = shown;
  if (!order || !mode) return NO_RESULT;
  const payable = { ...shown, order };
  const methods = {
    token: () => payInTokens(payable, steps),
    native: () => payNatively(payable, callbacks),
    relay: () => payThroughRelay(payable, steps, callbacks),
    forward: () => payByForward(payable, steps),
  };
  let result = NO_RESULT;
  await runOrderAction({ orderId: place.swapId, what: "pay" }, async () => {
    result = await methods[mode]();
  });
  return result;
}
