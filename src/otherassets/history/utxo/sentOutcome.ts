// The outcome of a payment sent from this device. Another device with the same recovery phrase may spend the same
// UTXOs. Then only one of the two payments can go through, and the indexer forgets the other one.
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

  /**
   * A payment has failed if a confirmed transaction spends one of its UTXOs and isn't an earlier attempt. After that,
   * neither the payment nor an earlier attempt can go through.
   */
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
    // With a send time of 0, "unknown" means that the indexer doesn't know the payment.
    const outcome = await reads.getOutcome(networkMode, txHash, 0);
    if (outcome.status !== "unknown" || outcome.rpcUnavailable) return outcome;
    if (await isInputSpentElsewhere(transfer)) return { status: "reverted", txHash };
    return unindexedOutcome(txHash, timestamp, Date.now());
  };
}
