// Public data about transactions and fees. All installations use the same token to read it.
import { parseResponse } from "@/base/validation/parseResponse";
import {
  decimalText,
  nonEmptyText,
  nullableListOf,
  number,
  record,
  subUnits,
  text,
  time,
  type Infer,
} from "@/base/validation/schemas";
import type { ApiError } from "@/base/errors/apiError";
import { HttpError } from "@/base/http/httpError";
import { rpcErrorOf } from "@/base/http/rpcError";
import { ENV_CONFIG } from "@/base/config/env";
import type { NetworkMode } from "@/base/config/networkModes";
import { methodOf, sendLegacyRequest } from "./legacyHttpClient";
import { baseAPIBody, KELV_METHODS, type KelvMethod, NODE_ERROR } from "./methods";
import { toApiError } from "./toApiError";

/** Returns the response's body, and rejects with an `ApiError`. */
export const publicChainClient = {
  // Sends the shared token in the header. The method's name is taken from the body, because
  // `toApiError` picks the error's type by whether that method changes something.
  post: (path: string, body: object, { networkMode }: { networkMode?: NetworkMode } = {}) =>
    sendLegacyRequest(
      { verb: "post", path, body, networkMode },
      { Authorization: `Token ${ENV_CONFIG.PUBLIC_CHAIN_TOKEN}` },
    ).catch((error: unknown) => {
      throw toApiError(error, methodOf(body));
    }),
};

/**
 * Returns the result without validating it, or undefined if the answer has none. Callers must
 * parse it or treat its absence as a case of its own.
 */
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

/**
 * Fields in the second argument of `record` may be missing, so callers must cope with an estimate
 * without `avgGas`.
 */
const gasEstimateSchema = record({}, { avgGas: decimalText });
type GasEstimate = Infer<typeof gasEstimateSchema>;

export const getGasEstimateNoParams = async (networkMode?: NetworkMode): Promise<GasEstimate> =>
  parseResponse(
    gasEstimateSchema,
    await call("/v1/public", KELV_METHODS.kelvsn_chainTransactionGasEstimate, {}, networkMode),
  );

const partySchema = record({}, { fingerprint: text });
/**
 * An input lists several outpoints rather than one party, and each may lack its fingerprint.
 */
const inputSchema = record({ prevutoxring: record({ outpoints: nullableListOf(partySchema) }) });
const partyFields = { input: nullableListOf(inputSchema), output: nullableListOf(partySchema) };
const optionalFields = {
  /** Greater than 0 once the transaction is in a block. */
  blockHeight: number,
  type: text,
  fee: subUnits,
  timestamp: time,
};

/**
 * Has no `txid`, unlike the mempool's entries, because the caller asked for the transaction by it.
 */
const chainTransactionSchema = record(partyFields, optionalFields);
export type ChainTransaction = Infer<typeof chainTransactionSchema>;

export async function getChainTransactionHistoryDetail(
  { txid }: { txid: string },
  networkMode?: NetworkMode,
): Promise<ChainTransaction> {
  const method = KELV_METHODS.kelvsn_chainTransactionView;
  const result = await call("/v2/public", method, { txid }, networkMode);
  // Covers only an answer without a result. If the node reports an error instead, `call` has
  // already rejected with an `ApiError`.
  if (!result) throw new Error("Transaction not found");
  return parseResponse(chainTransactionSchema, result);
}

/** Whether the chain has a transaction. Rejects if the node doesn't say. */
export async function hasChainTransaction(
  txid: string,
  networkMode?: NetworkMode,
): Promise<boolean> {
  const method = KELV_METHODS.kelvsn_chainTransactionView;
  try {
    return Boolean(await call("/v2/public", method, { txid }, networkMode));
  } catch (error) {
    // `toApiError` puts the response's body into the error for some statuses and the `HttpError`
    // for others, but `cause` is the original error whenever a request was sent. Reading the code
    // from there works for each status.
    const { cause } = error as ApiError;
    const code = cause instanceof HttpError && rpcErrorOf(cause.response?.data)?.code;
    // Only this code means that the chain lacks the transaction. Other failures, such as a broken
    // connection, are thrown again, since returning false would present an unknown state as a
    // definite no.
    if (code === NODE_ERROR.UNKNOWN_TRANSACTION) return false;
    throw error;
  }
}

/**
 * Here `txid` is required and can't be empty, as nothing else tells the list's entries apart.
 */
const mempoolTransactionSchema = record({ ...partyFields, txid: nonEmptyText }, optionalFields);
type MempoolTransaction = Infer<typeof mempoolTransactionSchema>;

const mempoolSchema = record({ transactions: nullableListOf(mempoolTransactionSchema) });

export const getChainMempool = async (
  networkMode?: NetworkMode,
): Promise<{ transactions: MempoolTransaction[] }> =>
  parseResponse(
    mempoolSchema,
    await call("/v2/public", KELV_METHODS.kelvsn_chainMempool, {}, networkMode),
  );
