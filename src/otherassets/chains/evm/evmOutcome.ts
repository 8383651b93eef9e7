// What became of a transfer on an EVM chain.
import {
  type Hash,
  type ReplacementReason,
  type TransactionReceipt,
  TransactionReceiptNotFoundError,
  WaitForTransactionReceiptTimeoutError,
} from "viem";
import type { NetworkMode } from "@/base/config/networkModes";
import type { OtherAssetsNetwork } from "@/base/config/otherAssets";
import { createEVMPublicClient } from "../../endpoints/evmClients";
import {
  EVM_TRANSACTION_RECEIPT_TIMEOUT_MS,
  type ReceiptRetry,
  type ReceiptWaitResult,
  SHORT_WAIT_MS,
  withReceiptRpcRetry,
} from "../outcomes";
import type { OtherAssetsTxOutcome } from "../records";

function outcomeOf(txHash: string, receipt: TransactionReceipt): OtherAssetsTxOutcome {
  const { status, gasUsed, effectiveGasPrice } = receipt;
  return status === "success"
    ? { status: "confirmed", txHash, gasUsed, effectiveGasPrice }
    : { status: "reverted", txHash };
}

/** Checks once. Never rejects. */
export async function getEvmTransactionOutcome(
  networkMode: NetworkMode,
  network: OtherAssetsNetwork,
  txHash: string,
): Promise<OtherAssetsTxOutcome> {
  try {
    const client = createEVMPublicClient(networkMode, network);
    return outcomeOf(txHash, await client.getTransactionReceipt({ hash: txHash as Hash }));
  } catch (error) {
    return error instanceof TransactionReceiptNotFoundError
      ? { status: "unknown", txHash }
      : { status: "unknown", txHash, rpcUnavailable: true };
  }
}

const isTimeout = (error: unknown) => error instanceof WaitForTransactionReceiptTimeoutError;

/**
 * Waits for the receipt. If another transaction from the same sender replaces the transfer, resolves to the
 * replacement's outcome. Rejects if the node can't be reached.
 */
export async function waitForEvmTransactionOutcome(
  networkMode: NetworkMode,
  network: OtherAssetsNetwork,
  hash: string,
  {
    confirmations = 1,
    timeoutMs = EVM_TRANSACTION_RECEIPT_TIMEOUT_MS,
    ...retryOptions
  }: ReceiptRetry & { confirmations?: number; timeoutMs?: number } = {},
): Promise<OtherAssetsTxOutcome> {
  let replacement: { hash: string; reason: ReplacementReason } | undefined;
  const waitOnce = () =>
    createEVMPublicClient(networkMode, network).waitForTransactionReceipt({
      hash: hash as Hash,
      confirmations,
      timeout: timeoutMs,
      onReplaced: ({ reason, transaction }) => {
        replacement = { hash: transaction.hash, reason };
      },
    });
  const receipt = await withReceiptRpcRetry(
    waitOnce,
    retryOptions,
    (error) => !isTimeout(error),
  ).catch((error: unknown) => {
    if (isTimeout(error)) return undefined;
    throw error;
  });
  const txHash = replacement?.hash ?? hash;
  if (!receipt) return { status: "unknown", txHash };
  // A copy with new fees still counts as the same transfer.
  const isOther = replacement !== undefined && replacement.reason !== "repriced";
  return isOther ? { status: "reverted", txHash } : outcomeOf(txHash, receipt);
}

/** Never rejects. Any error counts as "timeout". */
export async function waitForEvmReceiptStatus(
  networkMode: NetworkMode,
  network: OtherAssetsNetwork,
  hash: string,
  timeout = SHORT_WAIT_MS,
): Promise<ReceiptWaitResult> {
  try {
    const client = createEVMPublicClient(networkMode, network);
    const { status } = await client.waitForTransactionReceipt({ hash: hash as Hash, timeout });
    return status;
  } catch {
    return "timeout";
  }
}
