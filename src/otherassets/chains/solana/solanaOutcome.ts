// What became of a transfer on Solana.
import type { NetworkMode } from "@/base/config/networkModes";
import { type ReceiptRetry, withReceiptRpcRetry } from "../outcomes";
import type { OtherAssetsTxOutcome } from "../records";
import { isSolanaTransactionExpired } from "./solanaBroadcast";
import { getSolanaTransactionReceiptWithFallback } from "./solanaReads";

/** Never rejects. Without `lastValidBlockHeight`, a transfer that isn't found stays pending. */
export async function getSolanaTransactionOutcome(
  networkMode: NetworkMode,
  txHash: string,
  lastValidBlockHeight?: number,
  retryOptions?: ReceiptRetry,
): Promise<OtherAssetsTxOutcome> {
  try {
    const read = () => getSolanaTransactionReceiptWithFallback(networkMode, { hash: txHash });
    const { status, fee } = await withReceiptRpcRetry(read, retryOptions);
    if (status === "SUCCESS") return { status: "confirmed", txHash, fee };
    if (status === "FAILED") return { status: "reverted", txHash };
  } catch {
    return { status: "unknown", txHash, rpcUnavailable: true };
  }
  if (lastValidBlockHeight === undefined) return { status: "pending", txHash };
  try {
    const isExpired = await isSolanaTransactionExpired(networkMode, txHash, lastValidBlockHeight);
    return { status: isExpired ? "expired" : "pending", txHash };
  } catch (error) {
    console.warn("Solana expiry check unavailable:", error);
    return { status: "pending", txHash };
  }
}
