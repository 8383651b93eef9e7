// What became of a payment that this device has sent. Somebody who pays with the same phrase on another device may spend
// its coin: the payment with the higher fee takes the other's place, and the indexer forgets that one.
import type { NetworkMode } from "@/base/config/networkModes";
import type { Outspend } from "../../chains/outputBroadcast";
import type { OtherAssetsTxOutcome } from "../../chains/records";
import { createOutputLook } from "../../kept/sides/outputSide";
import type { ChainAdapter, SentTransfer } from "../chainAdapter";

type Reads = {
  getOutcome(
    networkMode: NetworkMode,
    txid: string,
    sentAt: number,
    hasFailed?: () => Promise<boolean>,
  ): Promise<OtherAssetsTxOutcome>;
  getOutspend(networkMode: NetworkMode, outpoint: string): Promise<Outspend>;
};

export function createOutcomeReader(reads: Reads): ChainAdapter["readOutcome"] {
  const look = createOutputLook(reads);

  /** Only a block that has another payment with its coin proves it: neither this one nor an earlier try can come. */
  const hasLostItsCoin = async ({ networkMode, txHash: id, outpoints, earlier }: SentTransfer) => {
    if (!outpoints) return false;
    const transfer = { id, sender: { networkMode }, outpoints, earlier };
    const finding = await look(transfer).catch(() => undefined);
    return finding?.state === "dead" && finding.reason === "inputsSpent";
  };

  return (transfer) =>
    reads.getOutcome(transfer.networkMode, transfer.txHash, transfer.timestamp, () =>
      hasLostItsCoin(transfer),
    );
}
