// What became of a payment that this device has sent. Somebody who pays with the same phrase on another device may spend
// its coin: the payment with the higher fee takes the other's place, and the indexer forgets that one.
import type { NetworkMode } from "@/base/config/networkModes";
import type { Outspend } from "../../chains/utxoBroadcast";
import { unindexedOutcome } from "../../chains/utxoOutcome";
import type { OtherAssetsTxOutcome } from "../../chains/records";
import { createUtxoStatusCheck } from "../../kept/broadcasters/utxoStatusCheck";
import type { HistoryAdapter, SentTransfer } from "../historyAdapter";

type Reads = {
  getOutcome(networkMode: NetworkMode, txid: string, sentAt: number): Promise<OtherAssetsTxOutcome>;
  getOutspend(networkMode: NetworkMode, outpoint: string): Promise<Outspend>;
};

export function createOutcomeReader(reads: Reads): HistoryAdapter["readOutcome"] {
  const checkStatus = createUtxoStatusCheck(reads);

  /** Only a block that has another payment with its coin proves it: neither this one nor an earlier try can come. */
  const isInputSpentElsewhere = async ({
    networkMode,
    txHash: id,
    outpoints,
    earlier,
  }: SentTransfer) => {
    if (!outpoints) return false;
    const transfer = { id, sender: { networkMode }, outpoints, earlier };
    const finding = await checkStatus(transfer).catch(() => undefined);
    return finding?.state === "dead" && finding.reason === "inputsSpent";
  };

  return async (transfer) => {
    const { networkMode, txHash, timestamp } = transfer;
    // As of one sent long ago: "unknown" then says that the indexer doesn't know it.
    const outcome = await reads.getOutcome(networkMode, txHash, 0);
    if (outcome.status !== "unknown" || outcome.rpcUnavailable) return outcome;
    if (await isInputSpentElsewhere(transfer)) return { status: "reverted", txHash };
    return unindexedOutcome(txHash, timestamp, Date.now());
  };
}
