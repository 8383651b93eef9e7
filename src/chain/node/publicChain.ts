// What the chain itself tells of transactions and fees. Every installation asks with the same token.
import * as z from "zod/mini";
import { ENV_CONFIG } from "@/app/base/config/env";
import type { NetworkMode } from "@/app/base/config/networkModes";
import { readAnswer } from "@/app/base/http/readAnswer";
import {
  amountOrNone,
  countOrNone,
  decimalOrNone,
  listOf,
  textOrNone,
  timeOrNone,
} from "./answers";
import { toApiFailure } from "./apiFailures";
import { methodOf, sendLegacyRequest } from "./legacyHttpClient";
import { baseAPIBody, KELV_METHODS, type KelvMethod } from "./methods";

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

const gasEstimate = z.object({ avgGas: decimalOrNone });

export const getGasEstimateNoParams = async (
  networkMode?: NetworkMode,
): Promise<z.output<typeof gasEstimate>> =>
  readAnswer(
    gasEstimate,
    await call("/v1/public", KELV_METHODS.kelvsn_chainTransactionGasEstimate, {}, networkMode),
  );

const outpoint = z.object({ fingerprint: textOrNone });

const chainTransaction = z.object({
  /** Greater than 0 once it is in a block. */
  blockHeight: countOrNone,
  type: textOrNone,
  fee: amountOrNone,
  timestamp: timeOrNone,
  input: listOf(z.object({ prevutoxring: z.object({ outpoints: listOf(outpoint) }) })),
  output: listOf(outpoint),
});
export type ChainTransaction = z.output<typeof chainTransaction>;

export async function getChainTransactionHistoryDetail(
  { txid }: { txid: string },
  networkMode?: NetworkMode,
): Promise<ChainTransaction> {
  const method = KELV_METHODS.kelvsn_chainTransactionView;
  const result = await call("/v2/public", method, { txid }, networkMode);
  if (!result) throw new Error("Transaction not found");
  return readAnswer(chainTransaction, result);
}

const pending = z.extend(chainTransaction, { txid: z.string() });
const mempool = z.object({ transactions: listOf(pending) });
export type MempoolTransaction = z.output<typeof pending>;

export const getChainMempool = async (
  networkMode?: NetworkMode,
): Promise<{ transactions: MempoolTransaction[] }> =>
  readAnswer(mempool, await call("/v2/public", KELV_METHODS.kelvsn_chainMempool, {}, networkMode));
