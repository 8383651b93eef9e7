// On Bitcoin and Zcash, a transfer can no longer go through once another transaction has spent one of its inputs.
import type { NetworkMode } from "@/base/config/networkModes";
import type { OtherAssetsTxOutcome } from "../../chains/records";
import type { Outspend } from "../../chains/utxoBroadcast";
import { type Finding, idsOf, type KeptTransfer } from "../keptTransfer";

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
    // With a send time of 0, a transaction that the indexer doesn't know never counts as pending.
    const { status, rpcUnavailable } = await getOutcome(mode, txid, 0);
    if (rpcUnavailable) throw new Error("The indexer is unavailable");
    return status === "confirmed" ? "block" : status === "pending" ? "waits" : undefined;
  };

  return async function checkStatus(transfer: Transfer): Promise<Finding> {
    const { sender, outpoints = [], earlier } = transfer;
    const mode = sender.networkMode;
    const ids = idsOf(transfer);
    // Check the expiry before looking for the transaction. In the opposite order, the last block that can include it
    // could be mined in between, and a mined transfer would count as expired.
    const isExpired = await hasExpired?.(transfer);
    for (const id of ids) {
      const location = await find(mode, id);
      if (location) return { state: "known", id, isInBlock: location === "block" };
    }
    if (isExpired) return { state: "dead", reason: "expired" };

    // A replacement is only guaranteed to share its first input with the attempts that it replaced, so only that input
    // shows whether all of them are dead.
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
