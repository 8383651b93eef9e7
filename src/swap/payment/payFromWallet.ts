// Pays a buy's deposit from the wallet's own pocket, at most once: it is kept on the device before it goes out, and a later
// run sends the same bytes. What may still be paid is never called a failure.
import type { OtherAssetsNetwork } from "@/base/config/otherAssets";
import { isCodeMissing } from "@/base/failures/isCodeMissing";
import { messageOf } from "@/base/failures/messageOf";
import { HttpFailure } from "@/base/http/httpFailure";
import { classifyEvmError, EVM_ERROR_KEY } from "@/otherassets/chains/evm/evmErrors";
import { TransferHeldUp, TransferNotSaved } from "@/otherassets/kept/keptTransfer";
import { runTransfer } from "@/otherassets/kept/runTransfer";
import type { SaidText } from "@/otherassets/send/confirm/paymentEnd";
import { refusalText } from "@/otherassets/send/confirm/refusalText";
import type { DepositEnd } from "./depositEnd";
import { type NativeDeposit, signNativeDeposit } from "./nativeDeposit";
import { demandPayableOrder, DepositStopped } from "./payableOrder";

const notSent = (text: SaidText): DepositEnd => ({
  kind: "failed",
  title: { key: "otherAssets:swap.autoSend.submitFailed" },
  text,
  mayRetry: true,
});

/** What has stopped it before anything was sent. */
function stoppedEnd(error: unknown, network: OtherAssetsNetwork): DepositEnd {
  if (error instanceof DepositStopped) {
    const { textKey: key, values, isFinal } = error;
    const isWhole = isFinal || key.startsWith("otherAssets:swap.errors.");
    return isWhole
      ? { kind: "failed", title: { key, values }, mayRetry: !isFinal }
      : notSent({ key, values });
  }
  if (error instanceof TransferNotSaved || error instanceof TransferHeldUp) {
    return notSent({ key: error.messageKey });
  }
  if (isCodeMissing(error)) return notSent({ key: "common:networkUnstable" });
  // What the library of these chains says is for developers.
  if (network !== "tron") return notSent({ key: EVM_ERROR_KEY[classifyEvmError(error)] });
  return notSent(
    error instanceof HttpFailure ? { key: "common:networkUnstable" } : messageOf(error),
  );
}

/** Never rejects. */
export async function payFromWallet(deposit: NativeDeposit): Promise<DepositEnd> {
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
      demandPayableOrder(networkMode, order, {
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
      return notSent(refusalText(outcome.error, outcome.transfer));
    case "stopped":
      // The bytes of an earlier run may still be paid.
      return outcome.transfer ? { kind: "open" } : stoppedEnd(outcome.error, network);
  }
}
