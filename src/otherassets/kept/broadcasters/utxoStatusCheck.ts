// Bitcoin and Zcash: once another transaction has spent an input of a transfer, it can't be paid any more.
import type { NetworkMode } from "@/base/config/networkModes";
import type { OtherAssetsTxOutcome } from "../../chains/records";
import type { Outspend } from "../../chains/utxoBroadcast";
import { type Finding, idsOf, type KeptTransfer } from "../keptTransfer";

/** What a look needs of a transfer. */
type TransferToCheck = Pick<KeptTransfer, "id" | "outpoints" | "earlier"> & {
  sender: Pick<KeptTransfer["sender"], "networkMode">;
};

type Reads<Transfer> = {
  getOutcome(networkMode: NetworkMode, txid: string, sentAt: number): Promise<OtherAssetsTxOutcome>;
  getOutspend(networkMode: NetworkMode, outpoint: string): Promise<Outspend>;
  hasExpired?(transfer: Transfer): Promise<boolean>;
};

export function createUtxoStatusCheck<Transfer extends TransferToCheck>({
  getOutcome,
  getOutspend,
  hasExpired,
}: Reads<Transfer>) {
  const find = async (mode: NetworkMode, txid: string): Promise<"block" | "waits" | undefined> => {
    // Sent long ago, so that only what the indexer shows counts as waiting.
    const { status, rpcUnavailable } = await getOutcome(mode, txid, 0);
    if (rpcUnavailable) throw new Error("The indexer can't be asked");
    return status === "confirmed" ? "block" : status === "pending" ? "waits" : undefined;
  };

  return async function checkStatus(transfer: Transfer): Promise<Finding> {
    const { sender, outpoints = [], earlier } = transfer;
    const mode = sender.networkMode;
    const ids = idsOf(transfer);
    // Before the ids: the other way round the last block that could take it might come in between.
    const isExpired = await hasExpired?.(transfer);
    for (const id of ids) {
      const location = await find(mode, id);
      if (location) return { state: "known", id, isInBlock: location === "block" };
    }
    if (isExpired) return { state: "dead", reason: "expired" };

    // An earlier try and the one that took its place have only the first coin in common.
    const shared = earlier ? outpoints.slice(0, 1) : outpoints;
    const reads = shared.map((outpoint) => getOutspend(mode, outpoint));
    const spent = (await Promise.all(reads)).filter((outspend) => outspend.spent);
    for (const { txid } of spent) {
      if (!txid) continue;
      if (ids.includes(txid)) return { state: "known", id: txid, isInBlock: false };
      if ((await find(mode, txid)) === "block") return { state: "dead", reason: "inputsSpent" };
    }
    return { state: "notFound", isContested: spent.length > 0 };
  };
}
