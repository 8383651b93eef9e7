// Pays a buy's deposit from the wallet's own pocket, at most once: it is kept on the device before it goes out, and a later
// run sends the same bytes. What may still be paid is never called a failure.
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

/** What has stopped it before anything was sent. */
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
  // What the library of these chains says is for developers.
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
    case "open":
      return { kind: "open" };
    case "refused":
      return notSentResult(broadcastErrorText(outcome.error, outcome.transfer));
    case "stopped":
      // The bytes of an earlier run may still be paid.
      return outcome.transfer ? { kind: "open" } : stoppedResult(outcome.error, network);
  }
}
