// What became of a transfer on Bitcoin or Zcash.
import type { NetworkMode } from "@/base/config/networkModes";
import type { IndexerChain } from "./indexerApi";
import type { OtherAssetsTxOutcome, UtxoTxReceipt } from "./records";

/** How long an indexer may need to show a transfer that was just sent. */
export const BROADCAST_INDEX_GRACE_MS = 120_000;

/** For a transfer that the indexer doesn't know. Both times are in ms. */
export function unindexedOutcome(
  txHash: string,
  sentAt: number,
  now: number,
): OtherAssetsTxOutcome {
  const isFresh = now - sentAt <= BROADCAST_INDEX_GRACE_MS;
  return { status: isFresh ? "pending" : "unknown", txHash };
}

type Reads<Transaction> = {
  chain: IndexerChain;
  /** Null if the indexer doesn't know the transaction. */
  getTx(networkMode: NetworkMode, txid: string): Promise<Transaction | null>;
  isConfirmed(transaction: Transaction): boolean;
  /** In the smallest unit. */
  feeOf(transaction: Transaction): bigint;
  /** The block of a confirmed transaction. */
  blockInfoOf(
    networkMode: NetworkMode,
    transaction: Transaction,
  ): Promise<Pick<UtxoTxReceipt, "blockNumber" | "confirmations">>;
};

export function createUtxoOutcomes<Transaction>(reads: Reads<Transaction>) {
  const { chain, getTx, isConfirmed, feeOf, blockInfoOf } = reads;
  const feeIfKnown = (transaction: Transaction): number | undefined => {
    try {
      return Number(feeOf(transaction));
    } catch {
      return undefined;
    }
  };

  return {
    async getReceipt(networkMode: NetworkMode, txid: string): Promise<UtxoTxReceipt> {
      const transaction = await getTx(networkMode, txid);
      if (!transaction) throw new Error(`${chain} transaction not found`);
      const fee = feeOf(transaction);
      return isConfirmed(transaction)
        ? { status: "success", fee, ...(await blockInfoOf(networkMode, transaction)) }
        : { status: "unconfirm", fee, blockNumber: 0, confirmations: 0 };
    },

    /** Never rejects. If a read fails, the outcome is "unknown". `sentAt` is in ms. */
    async getOutcome(
      networkMode: NetworkMode,
      txHash: string,
      sentAt: number,
      now: () => number = Date.now,
    ): Promise<OtherAssetsTxOutcome> {
      try {
        const transaction = await getTx(networkMode, txHash);
        if (!transaction) return unindexedOutcome(txHash, sentAt, now());
        if (!isConfirmed(transaction)) return { status: "pending", txHash };
        return { status: "confirmed", txHash, fee: feeIfKnown(transaction) };
      } catch {
        return { status: "unknown", txHash, rpcUnavailable: true };
      }
    },
  };
}
