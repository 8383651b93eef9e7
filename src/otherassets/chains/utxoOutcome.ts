// What became of a transfer on a chain of outputs.
import type { NetworkMode } from "@/base/config/networkModes";
import type { IndexerChain } from "./indexerApi";
import type { OtherAssetsTxOutcome, UtxoTxReceipt } from "./records";

/** An indexer needs a while until it shows what was just sent. */
export const BROADCAST_INDEX_GRACE_MS = 120_000;

/** Of a transfer that the indexer doesn't know. Both times in ms. */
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
  /** Null when the indexer doesn't know it. */
  getTx(networkMode: NetworkMode, txid: string): Promise<Transaction | null>;
  isConfirmed(transaction: Transaction): boolean;
  /** In the smallest unit. */
  feeOf(transaction: Transaction): bigint;
  /** Where a confirmed one lies. */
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

    /** Never rejects: a failed read is an outcome that nobody knows. `sentAt` in ms. */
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
