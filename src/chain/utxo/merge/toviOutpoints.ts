import { MalformedAnswer } from "@/base/answers/readAnswer";
import { accountNetworkMode, type DAZAccount } from "@/user/accounts/account";
import { accountParams } from "../../node/dazAccount";
import { NODE_ERROR } from "../../node/methods";
import { JsonRpcFailure } from "../../node/nodeClient";
import { searchNVTUtxos, type NvtUtxo } from "../../tokens/tokenClient";
import { toviOutpointKey, type ToviOutpoint } from "./outpointPlan";

const PAGE = 1000;
const MOST_PAGES = 20;

const isUnusable = (failure: unknown): boolean =>
  failure instanceof MalformedAnswer ||
  (failure instanceof JsonRpcFailure && failure.code === NODE_ERROR.NO_SUCH_METHOD);

/** Every output of the token that can be spent; nothing where the node has no list that names them. */
export async function fetchToviOutpoints(
  account: DAZAccount,
  identifier: string,
): Promise<ToviOutpoint[] | undefined> {
  const owner = accountParams(account);
  // Outputs that come or go between two pages shift the list: some may be listed twice.
  const found = new Map<string, ToviOutpoint>();
  for (let page = 0; page < MOST_PAGES; page += 1) {
    const part = { identifier, offset: page * PAGE, limit: PAGE };
    let utxos: NvtUtxo[];
    try {
      utxos = await searchNVTUtxos({ ...owner, ...part }, accountNetworkMode(account));
    } catch (failure) {
      if (isUnusable(failure)) return undefined;
      throw failure;
    }
    for (const { nvt, ...utxo } of utxos) {
      if (nvt.identifier.toLowerCase() !== identifier.toLowerCase()) return undefined;
      const key = toviOutpointKey(utxo);
      if (!found.has(key)) found.set(key, { ...utxo, amount: nvt.amount });
    }
    if (utxos.length < PAGE) return [...found.values()];
  }
  throw new Error("more UTXOs than one listing covers");
}
