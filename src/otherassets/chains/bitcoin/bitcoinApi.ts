// Reads Bitcoin through public indexers with the Esplora API. Amounts are in satoshis.
import {
  BITCOIN_DECIMALS,
  bitcoinNetFor,
  isBitcoinAddressForNet,
} from "@/base/addresses/bitcoinAddress";
import { fieldsOf } from "@/base/validation/fieldsOf";
import type { NetworkMode } from "@/base/config/networkModes";
import { getBitcoinApiUrls } from "../../endpoints/urls";
import { createBitcoinApiClient } from "../../endpoints/serviceClients";
import { responseErrorFor, createIndexerApi } from "../indexerApi";
import { withJustSpent } from "../justSpent";
import type { OtherAssetsBalanceRead } from "../records";
import { isCount, isTxid, type OtherAssetsUtxo, parseUtxos } from "../unspentOutputs";

export { isTxid as isBitcoinTxid } from "../unspentOutputs";

/**
 * Keyed by the values that `bitcoinNetFor` returns. The genesis check compares these with the
 * indexer's text exactly, so they must stay lowercase hexadecimal without a prefix.
 */
export const BITCOIN_GENESIS_HASH = {
  mainnet: "000000000019d6689c085ae165831e934ff763ae46a2a6c172b3f1b60a8ce26f",
  signet: "00000008819873e925422c1ff0f99f7cc9bbb232af63a077a480a3633bee1ef6",
} as const;

/** A transaction as the indexer returns it. Callers must check the fields that they use. */
export type EsploraTx = {
  txid: string;
  fee?: unknown;
  status?: { confirmed?: unknown; block_height?: unknown; block_time?: unknown };
  vin?: unknown;
  vout?: unknown;
};

/**
 * Plain-text answers may end with a line break, which would break an exact comparison. Anything
 * but a string becomes undefined, so it can't match a hash or pass as a height.
 */
const trimmed = (answer: unknown) => (typeof answer === "string" ? answer.trim() : undefined);

/**
 * All requests to the indexer go through this one instance. Block 0 has a different hash on each
 * network, so reading it shows whether a URL serves the network that the mode asks for.
 */
const { request, forgetChainChecks } = createIndexerApi({
  chain: "Bitcoin",
  client: createBitcoinApiClient,
  urls: getBitcoinApiUrls,
  genesisCheck: {
    tag: "block-height/0",
    path: "/block-height/0",
    asText: true,
    read: trimmed,
    expected: (networkMode) => BITCOIN_GENESIS_HASH[bitcoinNetFor(networkMode)],
  },
});

export const bitcoinApi = request;
export const resetBitcoinNetworkChecks = forgetChainChecks;

/** Rejects numbers above 2^53, which aren't exact after JSON parsing. */
export function toSats(value: unknown, field: string): bigint {
  if (!isCount(value)) throw new Error(`Invalid Bitcoin amount in ${field}`);
  return BigInt(value);
}

/**
 * Throws before any request is made if the address is for another network, so a valid address
 * can't be looked up on the wrong chain and appear empty.
 */
export function bitcoinAddressPath(networkMode: NetworkMode, address: string): string {
  if (!isBitcoinAddressForNet(address, bitcoinNetFor(networkMode))) {
    throw new Error("Bitcoin address does not belong to the current network");
  }
  return `/address/${encodeURIComponent(address)}`;
}

export const getBitcoinAddress = async (networkMode: NetworkMode, address: string) =>
  bitcoinApi(networkMode, "address", { path: bitcoinAddressPath(networkMode, address) });

/** Includes pending payments in both directions. */
export function bitcoinDisplayBalance(answer: unknown): bigint {
  // A missing statistic is an error and doesn't count as zero, since a balance built from partial
  // data would look real.
  const sum = (part: "chain_stats" | "mempool_stats", name: string) =>
    toSats(fieldsOf(fieldsOf(answer)[part])[name], `${part}.${name}`);
  // With 100000 funded and 30000 spent in blocks, and 5000 funded and 20000 spent in the mempool,
  // the balance is 100000 - 30000 + 5000 - 20000 = 55000.
  const balance =
    sum("chain_stats", "funded_txo_sum") -
    sum("chain_stats", "spent_txo_sum") +
    sum("mempool_stats", "funded_txo_sum") -
    sum("mempool_stats", "spent_txo_sum");
  // The mempool part alone may be negative, as when a confirmed output is being spent. Only a
  // negative total shows that the statistics contradict each other.
  if (balance < 0n) throw new Error("Invalid Bitcoin balance");
  return balance;
}

export async function getBitcoinNativeBalance(
  networkMode: NetworkMode,
  address: string,
): Promise<OtherAssetsBalanceRead> {
  const stats = await getBitcoinAddress(networkMode, address);
  return { address, balance: bitcoinDisplayBalance(stats), decimals: BITCOIN_DECIMALS };
}

/** Null if the indexer doesn't know the transaction. */
export async function getBitcoinTx(
  networkMode: NetworkMode,
  txid: string,
): Promise<EsploraTx | null> {
  // The ID goes into the path without encoding, so its form is checked first.
  if (!isTxid(txid)) throw new Error("Invalid Bitcoin txid");
  try {
    const answer = await bitcoinApi(networkMode, "tx", { path: `/tx/${txid}` });
    // An answer about another transaction must not pass for this one. The rest of the answer stays
    // unchecked, which is why most fields of `EsploraTx` are unknown.
    if (fieldsOf(answer).txid !== txid) throw new Error("Invalid Bitcoin transaction");
    return answer as EsploraTx;
  } catch (error) {
    // The tag must be the one that the request above used. Only status 404 means "not found":
    // other failures are thrown again, so that an outage isn't taken for a transaction that
    // doesn't exist.
    if (responseErrorFor("tx", error)?.status === 404) return null;
    throw error;
  }
}

export async function getBitcoinTipHeight(networkMode: NetworkMode): Promise<number> {
  const answer = await bitcoinApi(networkMode, "blocks/tip/height", {
    path: "/blocks/tip/height",
    asText: true,
  });
  const height = trimmed(answer) ?? "";
  // `Number("")` is 0, so without this test an empty or non-text answer would pass as height 0.
  // The limit of nine digits also keeps the number exact.
  if (!/^\d{1,9}$/.test(height)) throw new Error("Invalid Bitcoin tip height");
  return Number(height);
}

export const parseEsploraUtxos = (answer: unknown): OtherAssetsUtxo[] =>
  parseUtxos("Bitcoin", answer, ({ status, value }) => {
    // A missing flag is rejected, since guessing either way would misstate what can be spent.
    const { confirmed } = fieldsOf(status);
    if (typeof confirmed !== "boolean") throw new Error("Invalid Bitcoin UTXO status");
    return { value: toSats(value, "utxo.value"), confirmed };
  });

/** Includes unconfirmed outputs. */
export async function getBitcoinUtxos(
  networkMode: NetworkMode,
  address: string,
): Promise<OtherAssetsUtxo[]> {
  const path = `${bitcoinAddressPath(networkMode, address)}/utxo`;
  return withJustSpent(parseEsploraUtxos(await bitcoinApi(networkMode, "address-utxo", { path })));
}
