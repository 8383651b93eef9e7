// What became of a transfer on Tron.
import { wait } from "@/base/async/wait";
import type { NetworkMode } from "@/base/config/networkModes";
import { getOtherAssetsHistoryRpcUrl } from "../../endpoints/urls";
import { createTronGridPublicClient, createTronPublicClient } from "../../endpoints/tronClients";
import {
  type ReceiptRetry,
  type ReceiptWaitResult,
  SHORT_WAIT_MS,
  TRANSACTION_RECEIPT_POLL_INTERVAL_MS,
  TRON_TRANSACTION_EXPIRATION_GRACE_MS,
  withReceiptRpcRetry,
} from "../outcomes";
import type { OtherAssetsTxOutcome, TronTxReceipt } from "../records";
import { getTrxTransactionReceipt } from "./tronReads";

function outcomeOf(txHash: string, { status, fee }: TronTxReceipt): OtherAssetsTxOutcome {
  if (status === "unconfirm") return { status: "pending", txHash };
  return status.toLowerCase() === "success"
    ? { status: "confirmed", txHash, fee }
    : { status: "reverted", txHash, reason: status };
}

/** Never rejects. `expiration` and `now` are in ms. */
export async function getTronTransactionOutcome(
  networkMode: NetworkMode,
  txHash: string,
  expiration: number,
  { now = Date.now, ...retryOptions }: ReceiptRetry & { now?: () => number } = {},
): Promise<OtherAssetsTxOutcome> {
  const transaction = { hash: txHash };
  try {
    const read = () => getTrxTransactionReceipt(networkMode, transaction);
    const outcome = outcomeOf(txHash, await withReceiptRpcRetry(read, retryOptions));
    const isOverdue = now() > expiration + TRON_TRANSACTION_EXPIRATION_GRACE_MS;
    if (outcome.status !== "pending" || !isOverdue) return outcome;
  } catch {
    return { status: "unknown", txHash, rpcUnavailable: true };
  }
  // After "expired", the user may pay again. So neither a node that lags behind nor a device whose clock is ahead may
  // decide this alone.
  try {
    const hasHistory = getOtherAssetsHistoryRpcUrl(networkMode, "tron") !== undefined;
    const client = (hasHistory ? createTronGridPublicClient : createTronPublicClient)(networkMode);
    // Read the chain's time first. Otherwise, the last block that can include the transfer might come between the two
    // reads.
    const { timestamp } = await client.trx.getCurrentRefBlockParams();
    const receipt = await getTrxTransactionReceipt(networkMode, transaction, client);
    const outcome = outcomeOf(txHash, receipt);
    const isOver = outcome.status === "pending" && timestamp >= expiration;
    return isOver ? { status: "expired", txHash } : outcome;
  } catch {
    return { status: "pending", txHash };
  }
}

/** Never rejects. If a read fails, it keeps waiting. */
export async function waitForTronReceiptStatus(
  networkMode: NetworkMode,
  hash: string,
  timeoutMs = SHORT_WAIT_MS,
  intervalMs = TRANSACTION_RECEIPT_POLL_INTERVAL_MS,
): Promise<ReceiptWaitResult> {
  const deadline = Date.now() + timeoutMs;
  while (Date.now() < deadline) {
    const receipt = await getTrxTransactionReceipt(networkMode, { hash }).catch(() => undefined);
    if (receipt?.status === "SUCCESS") return "success";
    if (receipt?.status && receipt.status !== "unconfirm") return "reverted";
    await wait(intervalMs);
  }
  return "timeout";
}
