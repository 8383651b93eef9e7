// What the chain itself tells of transactions and fees. Every installation asks with the same token.
import { readAnswer } from "@/base/answers/readAnswer";
import {
  decimalText,
  filledText,
  listOrNull,
  number,
  record,
  subUnits,
  text,
  time,
  type ReadBy,
} from "@/base/answers/readers";
import { ENV_CONFIG } from "@/base/config/env";
import type { NetworkMode } from "@/base/config/networkModes";
import { methodOf, sendLegacyRequest } from "./legacyHttpClient";
import { baseAPIBody, KELV_METHODS, type KelvMethod } from "./methods";
import { toApiFailure } from "./toApiFailure";

/** Gives the answer's body and fails with an `ApiFailure`. */
export const publicChainClient = {
  post: (path: string, body: object, { networkMode }: { networkMode?: NetworkMode } = {}) =>
    sendLegacyRequest(
      { verb: "post", path, body, networkMode },
      { Authorization: `Token ${ENV_CONFIG.PUBLIC_CHAIN_TOKEN}` },
    ).catch((failure: unknown) => {
      throw toApiFailure(failure, methodOf(body));
    }),
};

async function call(
  path: "/v1/public" | "/v2/public",
  method: KelvMethod,
  params: object,
  networkMode?: NetworkMode,
): Promise<unknown> {
  const body = { ...baseAPIBody, method, params };
  const answer = await publicChainClient.post(path, body, { networkMode });
  return (answer as { result?: unknown } | undefined)?.result;
}

const gasEstimate = record({}, { avgGas: decimalText });
type GasEstimate = ReadBy<typeof gasEstimate>;

export const getGasEstimateNoParams = async (networkMode?: NetworkMode): Promise<GasEstimate> =>
  readAnswer(
    gasEstimate,
    await call("/v1/public", KELV_METHODS.kelvsn_chainTransactionGasEstimate, {}, networkMode),
  );

const party = record({}, { fingerprint: text });
const input = record({ prevutoxring: record({ outpoints: listOrNull(party) }) });
const parties = { input: listOrNull(input), output: listOrNull(party) };
const members = {
  /** Greater than 0 once it is in a block. */
  blockHeight: number,
  type: text,
  fee: subUnits,
  timestamp: time,
};

const chainTransaction = record(parties, members);
export type ChainTransaction = ReadBy<typeof chainTransaction>;

export async function getChainTransactionHistoryDetail(
  { txid }: { txid: string },
  networkMode?: NetworkMode,
): Promise<ChainTransaction> {
  const method = KELV_METHODS.kelvsn_chainTransactionView;
  const result = await call("/v2/public", method, { txid }, networkMode);
  if (!result) throw new Error("Transaction not found");
  return readAnswer(chainTransaction, result);
}

const waiting = record({ ...parties, txid: filledText }, members);
type MempoolTransaction = ReadBy<typeof waiting>;

const mempool = record({ transactions: listOrNull(waiting) });

export const getChainMempool = async (
  networkMode?: NetworkMode,
): Promise<{ transactions: MempoolTransaction[] }> =>
  readAnswer(mempool, await call("/v2/public", KELV_METHODS.kelvsn_chainMempool, {}, networkMode));
