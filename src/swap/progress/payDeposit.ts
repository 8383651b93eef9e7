// Pays an order's deposit by the method that the order was made for. It goes on when its screen has gone, and never
// rejects. An order is paid or given up, never both; one that may have been paid stays among the running swaps.
import { PENDING_HINT, type ShowStage } from "@/otherassets/send/confirm/paymentEnd";
import { useOtherAssetsStore } from "@/user/otherAssets/useOtherAssetsStore";
import {
  gaslessNativeSymbol,
  shouldShowSwapGaslessErrorToast,
  swapGaslessErrorTranslationKey,
} from "../gasless/errorCodes";
import { shouldPinActiveSwapForGaslessStatus } from "../gasless/recovery";
import type { ExecutionEnd } from "../gasless/useSwapGaslessExecution";
import type { DepositEnd } from "../payment/depositEnd";
import type { DepositPlace } from "../payment/knownDeposit";
import { payFromWallet } from "../payment/payFromWallet";
import { tellOfDeposit } from "../payment/tendDeposit";
import { refreshKnownDeposits } from "../payment/useKnownDeposit";
import { IN_FLIGHT_STATUSES } from "../relay/gaslessDetail";
import type { SwapOrder } from "../relay/order";
import { runOrderAction } from "./payOrCancel";
import type { SwapProgress } from "./useSwapProgress";
import { nativeTermsOf } from "./useSwapWallet";

/** An order as the user has confirmed it, and what this device has to pay it. */
type ShownOrder = Pick<
  SwapProgress,
  "order" | "wallet" | "place" | "mode" | "deposit" | "relay" | "isTronWaiting"
>;
type Payable = ShownOrder & { order: SwapOrder };

type Steps = {
  /** Resolves to the transaction once the node has it; else the screen says why not. */
  payInTokens: () => Promise<string | undefined>;
  /** Through the swap relay's forwarder. Nothing when it was not begun. */
  forward: () => Promise<ExecutionEnd | undefined>;
  readOrder: () => Promise<unknown>;
};

type Watch = {
  onStage: ShowStage;
  /** The transfer relay has it. */
  onSubmitted: () => void;
  /** In the coin's base units, right before the signature. */
  onFee: (fee: bigint) => void;
};

const UNTOLD: DepositEnd = { kind: "untold" };

/** Keeps the order among the account's running swaps. */
export function pinActiveSwap(accountName: string, { networkMode, swapId }: DepositPlace): void {
  const { addActiveSwapId } = useOtherAssetsStore.getState();
  if (accountName) addActiveSwapId(accountName, networkMode, swapId);
}

/** For a payment of which the order's relay has not heard. */
function noteSent({ order, wallet, place }: Payable, txHash: string | undefined) {
  pinActiveSwap(wallet.accountName, place);
  void tellOfDeposit(wallet.accountName, place, order, txHash);
}

async function payInTokens(shown: Payable, steps: Steps): Promise<DepositEnd> {
  const txHash = await steps.payInTokens();
  if (!txHash) return UNTOLD;
  noteSent(shown, txHash);
  return { kind: "handedOver", txHash };
}

async function payNatively(shown: Payable, { onFee }: Watch): Promise<DepositEnd> {
  const terms = nativeTermsOf(shown.wallet, shown.order);
  if (!terms) return UNTOLD;
  const end = await payFromWallet({ ...terms, onFee });
  if (end.kind === "sent") noteSent(shown, end.txHash);
  return end;
}

async function payThroughRelay(
  { order, wallet, place, deposit, relay }: Payable,
  { readOrder }: Steps,
  { onStage, onSubmitted }: Watch,
): Promise<DepositEnd> {
  const { accountName, network, privateKey, native } = wallet;
  if (!accountName || !network || network === "tron" || !privateKey) return UNTOLD;
  const { asset, fee, path } = relay;
  const isFirst = path === "first";
  const isOffered = isFirst || path === "subsequent";
  const terms = asset && fee !== undefined && isOffered ? { asset, fee, isFirst } : undefined;
  const isSaved = deposit.state === "open" && deposit.method === "relay" && deposit.isSaved;
  if (!terms && !isSaved) return UNTOLD;
  onStage({ step: 0, approving: terms?.isFirst, preparingGasSubsidy: terms?.isFirst });
  const code = await import("../payment/relayDeposit").catch(() => undefined);
  const end: DepositEnd = code
    ? await code.payThroughTransferRelay({
        accountName,
        place: { ...place, network },
        order,
        privateKey,
        nativeSymbol: native?.symbol ?? "",
        // It may end at any moment: then the user confirms what a new one costs.
        terms: isSaved ? undefined : terms,
        onStage,
        onSubmitted,
      })
    : { kind: "failed", title: { key: "common:networkUnstable" }, mayRetry: true };
  await refreshKnownDeposits();
  if (end.kind === "sent") pinActiveSwap(accountName, place);
  if (end.kind === "failed") void readOrder();
  // An order from the form keeps to the fee that was read there, and its screen says so.
  return end.kind === "changed" && relay.isFromForm ? UNTOLD : end;
}

async function payByForward(
  { order, wallet, place, isTronWaiting }: Payable,
  { forward, readOrder }: Steps,
): Promise<DepositEnd> {
  if (isTronWaiting) return UNTOLD;
  const end = await forward();
  if (!end) return UNTOLD;
  const reading = readOrder();
  switch (end.kind) {
    case "uncertain":
      return UNTOLD;
    case "busy":
      return { kind: "failed", title: PENDING_HINT, mayRetry: false };
    case "failed": {
      const { code } = end.failure;
      if (!shouldShowSwapGaslessErrorToast(code)) return UNTOLD;
      const token = order.token.toUpperCase();
      const values = { nativeSymbol: gaslessNativeSymbol(order.chain), token };
      const title = { key: "otherAssets:swap.autoSend.submitFailed" } as const;
      const text = { key: swapGaslessErrorTranslationKey(code), values };
      // The execution tells what can be done next.
      return { kind: "failed", title, text, mayRetry: false };
    }
    case "taken": {
      // Until the order tells of it, it is still being sent.
      await reading;
      const { gasless_status: status, tx_hash: txHash } = end.answer;
      if (shouldPinActiveSwapForGaslessStatus(status)) pinActiveSwap(wallet.accountName, place);
      const isOver = status === "failed" && !txHash;
      const goesOn = isOver || IN_FLIGHT_STATUSES.includes(status);
      return goesOn ? { kind: "handedOver", txHash } : UNTOLD;
    }
  }
}

export async function payDeposit(
  shown: ShownOrder,
  steps: Steps,
  watch: Watch,
): Promise<DepositEnd> {
  const { order, mode, place } = shown;
  if (!order || !mode) return UNTOLD;
  const payable = { ...shown, order };
  const methods = {
    token: () => payInTokens(payable, steps),
    native: () => payNatively(payable, watch),
    relay: () => payThroughRelay(payable, steps, watch),
    forward: () => payByForward(payable, steps),
  };
  let end = UNTOLD;
  await runOrderAction({ orderId: place.swapId, what: "pay" }, async () => {
    end = await methods[mode]();
  });
  return end;
}
