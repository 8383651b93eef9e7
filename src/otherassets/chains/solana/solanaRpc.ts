// All requests to Solana go through here. No URL is used until its genesis hash has shown that it serves the right
// cluster.
import { fieldsOf } from "@/base/validation/fieldsOf";
import { DEFAULT_NETWORK_MODE, type NetworkMode } from "@/base/config/networkModes";
import { HttpError } from "@/base/http/httpError";
import type { SolanaEndpoint } from "../../endpoints/urls";
import { createSolanaRpcClient } from "../../endpoints/serviceClients";
import { callRpc, RpcResponseError } from "../jsonRpc";
import { createChainChecks, with429Retry } from "../request";

export const SOLANA_GENESIS_HASH = {
  mainnet: "5eykt4UsFv8P8NJdTREpY1vzqKqZKvdpKuc147dw2N9d",
  devnet: "EtWTRABZaYq6iMfeYKouRu166VU2xqa1wcaWoxPkrZBG",
} as const;

const RATE_LIMIT_CODES = [-32005, 429];

type About = {
  status?: number;
  code?: number;
  rpcMessage?: string;
  txError?: unknown;
  cause?: unknown;
};

export class SolanaRpcError extends Error {
  override readonly name = "SolanaRpcError";
  /** HTTP status of a failed request. Also 429 if the node's error code means a rate limit. */
  readonly status?: number;
  /** Set if the node itself rejected the request. */
  readonly code?: number;
  readonly rpcMessage?: string;
  /** Why the transaction failed in the node's simulation. */
  readonly txError?: unknown;

  constructor(method: string, { status, code, rpcMessage, txError, cause }: About = {}) {
    super(`Solana RPC ${method} failed (${code ?? status ?? "network"})`, { cause });
    this.status = code !== undefined && RATE_LIMIT_CODES.includes(code) ? 429 : status;
    this.code = code;
    this.rpcMessage = rpcMessage;
    this.txError = txError ?? undefined;
  }
}

function failureOf(method: string, error: unknown): unknown {
  if (error instanceof HttpError) {
    return new SolanaRpcError(method, { status: error.status, cause: error });
  }
  if (!(error instanceof RpcResponseError)) return error;
  // A response with an error status may come from a gateway in front of the node, so its error code proves nothing.
  if (error.status !== 200) return new SolanaRpcError(method, { status: error.status });
  const { code, message, data } = error;
  const { err } = fieldsOf(data);
  return new SolanaRpcError(method, { code, rpcMessage: message, txError: err });
}

const chainChecks = createChainChecks();
export const resetSolanaClusterChecks = chainChecks.forget;

export type SolanaRpcOptions = { endpoint?: SolanaEndpoint; timeoutMs?: number };

/** The result isn't validated, and undefined if the response has none. */
export async function solanaRpc(
  networkMode: NetworkMode,
  method: string,
  params: readonly unknown[],
  { endpoint, timeoutMs }: SolanaRpcOptions = {},
): Promise<unknown> {
  const client = createSolanaRpcClient(networkMode, endpoint);
  const request = (name: string, args: readonly unknown[]) =>
    with429Retry(async () => {
      try {
        return await callRpc(client, name, args, timeoutMs ? { timeout: timeoutMs } : undefined);
      } catch (error) {
        throw failureOf(name, error);
      }
    }, `solana:${name}`);

  const isMain = networkMode === DEFAULT_NETWORK_MODE.MAIN_NET;
  const genesis = SOLANA_GENESIS_HASH[isMain ? "mainnet" : "devnet"];
  await chainChecks.assert(`${genesis}|${client.baseURL}`, genesis, () =>
    request("getGenesisHash", []),
  );
  return request(method, params);
}
