import { InvalidResponseError } from "@/base/validation/parseResponse";
import { accountNetworkMode, type DAZAccount } from "@/user/accounts/account";
import { accountParams } from "../../node/dazAccount";
import { NODE_ERROR } from "../../node/methods";
import { JsonRpcFailure } from "../../node/nodeClient";
import { searchNVTUtxos, type NvtUtxo } from "../../tokens/tokenClient";
import { toviOutpointKey, type ToviOutpoint } from "./outpointPlan";

const PAGE_SIZE = 1000;
const MAX_PAGES = 20;

const isListUnavailable = (error: unknown): boolean =>
  error instanceof InvalidResponseError ||
  (error instanceof JsonRpcFailure && error.code === NODE_ERROR.NO_SUCH_METHOD);

/** All outputs of the token that can be spent. Undefined if the node can't list them one by one. */
export async function fetchToviOutpoints(
  account: DAZAccount,
  identifier: string,
): Promise<ToviOutpoint[] | undefined> {
  const owner = accountParams(account);
  // If outputs are added or spent while the pages are loading, the list shifts, and some may appear twice.
  const found = new Map<string, ToviOutpoint>();
  for (let page = 0; page < MAX_PAGES; page += 1) {
    const pageParams = { identifier, offset: page * PAGE_SIZE, limit: PAGE_SIZE };
    let utxos: NvtUtxo[];
    try {
      utxos = await searchNVTUtxos({ ...owner, ...pageParams }, accountNetworkMode(account));
    } catch (error) {
      if (isListUnavailable(error)) return undefined;
      throw error;
    }
    for (const { nvt, ...utxo } of utxos) {
      if (nvt.identifier.toLowerCase() !== identifier.toLowerCase()) return undefined;
      const key = toviOutpointKey(utxo);
      if (!found.has(key)) found.set(key, { ...utxo, amount: nvt.amount });
    }
    if (utxos.length < PAGE_SIZE) return [...found.values()];
  }
  throw new Error("more UTXOs than one listing covers");
}
