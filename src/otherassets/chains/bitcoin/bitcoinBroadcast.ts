/*
 * Sends signed Bitcoin transactions and supplies the Bitcoin parts of the shared broadcast logic.
 * `createUtxoBroadcast` receives functions to post a transaction, to look it up, and to read who
 * spent an output, along with patterns that give meaning to a node's error texts. It returns the
 * functions that classify an error, broadcast a kept transfer, and tell whether it's settled.
 * Failures are reported as `BitcoinBroadcastError`.
 */
import { fieldsOf } from "@/base/validation/fieldsOf";
import type { NetworkMode } from "@/base/config/networkModes";
import { BroadcastError } from "../keptBroadcast";
import {
  createUtxoBroadcast,
  type KeptUtxoTransfer,
  type NodeTexts,
  type UtxoBroadcastReason,
  type Outspend,
} from "../utxoBroadcast";
import { isTxid, parseOutpoint } from "../unspentOutputs";
import { bitcoinApi, getBitcoinTx } from "./bitcoinApi";

export type CachedBitcoinTransfer = KeptUtxoTransfer & {
  /** The caller's own ID for the payment. Not used here. */
  key: string;
  fee: bigint;
};

type BitcoinBroadcastReason = Exclude<UtxoBroadcastReason, "expired">;

export class BitcoinBroadcastError extends BroadcastError<BitcoinBroadcastReason> {
  constructor(reason: BitcoinBroadcastReason, dropSignedTransaction: boolean, detail?: string) {
    super("Bitcoin", reason, dropSignedTransaction, detail);
  }
}

/**
 * Used both for the request and as `postTag` below. The two must be the same, so that errors of
 * the post can be told from those of the lookups.
 */
const POST_TAG = "tx-broadcast";

/**
 * The patterns match anywhere in the text and ignore case, so a code or prefix that the node adds
 * around the message doesn't matter.
 */
const NODE_TEXTS: NodeTexts = [
  [
    /txn-already-in-mempool|txn-already-known|already in block chain|outputs already in utxo set/i,
    "alreadyKnown",
  ],
  [/missingorspent|missing-inputs|missing inputs/i, "inputsMissing"],
  [/min relay fee not met|mempool min fee not met/i, "feeTooLow"],
  [/txn-mempool-conflict|insufficient fee|replacement/i, "conflict"],
  [/\bdust\b/i, "dust"],
];

/** Resolves to the txid that the node returns. */
export async function postBitcoinTransaction(
  networkMode: NetworkMode,
  hex: string,
): Promise<string> {
  const request = { method: "POST", path: "/tx", body: hex, asText: true } as const;
  const answer = await bitcoinApi(networkMode, POST_TAG, request);
  // An answer that isn't text doesn't throw here, because the node may already have accepted the
  // transaction by then.
  return typeof answer === "string" ? answer.trim() : "";
}

export async function getBitcoinOutspend(
  networkMode: NetworkMode,
  outpoint: string,
): Promise<Outspend> {
  const { txid, vout } = parseOutpoint("Bitcoin", outpoint);
  const path = `/tx/${txid}/outspend/${vout}`;
  const { spent, txid: spender } = fieldsOf(await bitcoinApi(networkMode, "tx-outspend", { path }));
  if (typeof spent !== "boolean") throw new Error("Invalid Bitcoin outspend response");
  // A spent output stays spent even if the spender's ID is missing or malformed: only the ID is
  // dropped.
  return { spent, txid: isTxid(spender) ? spender : undefined };
}

export const {
  classify: classifyBitcoinBroadcastError,
  broadcast: broadcastCachedBitcoinTransfer,
  isSettled: isBitcoinTransferSettled,
} = createUtxoBroadcast({
  postTag: POST_TAG,
  texts: NODE_TEXTS,
  post: postBitcoinTransaction,
  // `getBitcoinTx` returns null only for a 404, so any other failure rejects and isn't read as
  // "unknown".
  isKnown: async (networkMode, txid) => (await getBitcoinTx(networkMode, txid)) !== null,
  readOutspend: getBitcoinOutspend,
  // `reason` is never "expired", since Bitcoin transactions don't expire.
  failure: (reason, ...rest) =>
    new BitcoinBroadcastError(reason as BitcoinBroadcastReason, ...rest),
});
