import type { OtherAssetsTxOutcome } from "./records";

/** An indexer needs a while until it shows what was just sent. */
export const BROADCAST_INDEX_GRACE_MS = 120_000;

type Sent = {
  txHash: string;
  /** In ms. */
  sentAt: number;
  now: () => number;
  /** Null when the indexer doesn't know the transaction. The fee is in the smallest unit. */
  read: () => Promise<{ isConfirmed: boolean; fee?: number } | null>;
};

/** Never rejects: a failed read is an outcome that nobody knows. */
export async function outputOutcomeOf({
  txHash,
  sentAt,
  now,
  read,
}: Sent): Promise<OtherAssetsTxOutcome> {
  try {
    const found = await read();
    if (!found) {
      const isFresh = now() - sentAt <= BROADCAST_INDEX_GRACE_MS;
      return { status: isFresh ? "pending" : "unknown", txHash };
    }
    if (!found.isConfirmed) return { status: "pending", txHash };
    return { status: "confirmed", txHash, fee: found.fee };
  } catch {
    return { status: "unknown", txHash, rpcUnavailable: true };
  }
}
