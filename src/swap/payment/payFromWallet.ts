// Pays a buy's deposit directly from the wallet, at most once. The signed transfer is saved before it's sent. As long
// as it may still go through, it's never reported as failed, and later attempts only send the same bytes or a
// replacement for them.
import type { OtherAssetsNetwork } from "@/base/config/otherAssets";
import { isChunkLoadError } from "@/base/errors/isChunkLoadError";
import { messageOf } from "@/base/errors/messageOf";
import { HttpError } from "@/base/http/httpError";
import { classifyEvmError, EVM_ERROR_KEY } from "@/otherassets/chains/evm/evmErrors";
import {
  PreviousTransferPendingError,
  TransferNotSavedError,
} from "@/otherassets/kept/keptTransfer";
import { runTransfer } from "@/otherassets/kept/runTransfer";
import type { MessageText } from "@/otherassets/send/confirm/sendResult";
import { broadcastErrorText } from "@/otherassets/send/confirm/broadcastErrorText";
import type { DepositResult } from "./depositResult";
import { type NativeDeposit, signNativeDeposit } from "./nativeDeposit";
import { assertPayableOrder, DepositStoppedError } from "./payableOrder";

const notSentResult = (text: MessageText): DepositResult => ({
  kind: "failed",
  title: { key: "otherAssets:swap.autoSend.submitFailed" },
  text,
  mayRetry: true,
});

/** Why the payment stopped before anything was sent. */
function stoppedResult(error: unknown, network: OtherAssetsNetwork): DepositResult {
  if (error instanceof DepositStoppedError) {
    const { textKey: key, values, isFinal } = error;
    const isSelfContained = isFinal || key.startsWith("otherAssets:swap.errors.");
    return isSelfContained
      ? { kind: "failed", title: { key, values }, mayRetry: !isFinal }
      : notSentResult({ key, values });
  }
  if (error instanceof TransferNotSavedError || error instanceof PreviousTransferPendingError) {
    return notSentResult({ key: error.messageKey });
  }
  if (isChunkLoadError(error)) return notSentResult({ key: "common:networkUnstable" });
  // The EVM library's messages are meant for developers, so users get one of the wallet's own.
  if (network !== "tron") return notSentResult({ key: EVM_ERROR_KEY[classifyEvmError(error)] });
  return notSentResult(
    error instanceof HttpError ? { key: "common:networkUnstable" } : messageOf(error),
  );
}

/** Never rejects. */
export async function payFromWallet(deposit: NativeDeposit): Promise<DepositResult> {
  const { networkMode, network, order, wallet, contract } = deposit;
  const { address } = wallet;
  const outcome = await runTransfer({
    networkMode,
    network,
    address,
    key: order.swap_id,
    isOrder: true,
    sign: (terms) => signNativeDeposit(deposit, terms),
    check: (id) =>
      assertPayableOrder(networkMode, order, {
        network,
        address,
        contract,
        hasPaid: (ids) => ids.includes(id),
      }),
  });
  switch (outcome.kind) {
    case "sent":
      return { kind: "sent", txHash: outcome.id };
    case "unknown":
      return { kind: "unknown" };
    case "failed":
      return notSentResult(broadcastErrorText(outcome.error, outcome.transfer));
    case "stopped":
      // An earlier attempt's transfer may still go through.
      return outcome.transfer ? { kind: "unknown" } : stoppedResult(outcome.error, network);
  }
}
