// Calls to the node for DAZ accounts. Their parameters can contain an account's keys, so they must never reach the log
// or an error message. If several calls belong together, each must name the same network mode. Otherwise, if the user
// switches networks in between, the remaining calls would send the keys to another network's node.
import { format } from "date-fns/format";
import { getDAZAccountPrivacyLevel } from "@/base/addresses/addresses";
import { InvalidResponseError } from "@/base/validation/parseResponse";
import { ENV_CONFIG } from "@/base/config/env";
import type { NetworkMode } from "@/base/config/networkModes";
import { dynamicHttpClient, requestUrl } from "@/base/http/httpClient";
import { HttpError, type HttpResponse } from "@/base/http/httpError";
import { rpcErrorOf, type RpcError } from "@/base/http/rpcError";
import { handleLog } from "@/base/log/handleLog";
import { redactSensitive } from "@/base/log/redactSensitive";
import { getSuperNodePlusBaseURLByNetworkMode } from "@/base/network/endpoints";
import type { DAZAccount } from "@/user/accounts/account";
import { currentAccount, useUserStore } from "@/user/accounts/useUserStore";
import { baseAPIBody, isSnpRoutineMethod } from "./methods";

/**
 * The response was a JSON-RPC error. If its status is 500 or above, it may come from a gateway that has passed the call
 * on to the node. Other failures are an `HttpError` or an `InvalidResponseError`.
 */
export class JsonRpcFailure extends Error {
  override readonly name = "JsonRpcFailure";

  constructor(
    /** The HTTP status, which can be 200. */
    readonly status: number,
    readonly code: number,
    message: string,
  ) {
    super(message);
  }
}

type NodeBody = typeof baseAPIBody & { method: string; params: Record<string, unknown> };

const client = dynamicHttpClient(undefined, { "X-API-Key": ENV_CONFIG.NODE_API_KEY });

let lastRequestId = 0;

function createCallLog(method: string, url: string, networkMode: NetworkMode) {
  const requestId = ++lastRequestId;
  const startedAt = Date.now();
  return (phase: "request" | "response" | "error", status?: number, code?: unknown) => {
    const isPayment = method.startsWith("kelvsnp_tx");
    const isLogged = phase === "error" || isPayment || !isSnpRoutineMethod(method);
    if (!isLogged || (phase === "request" && !isPayment)) return;
    void handleLog[phase === "error" ? "error" : "info"](format(new Date(), "dd-MM-yyyy"), {
      method,
      url,
      networkMode,
      payload: { method, requestId, phase, durationMs: Date.now() - startedAt },
      status: status === undefined ? "" : String(status),
      error: phase === "error" ? JSON.stringify({ code: code ?? "UNKNOWN" }) : "",
    });
  };
}

function withPrivacyLevel(params: NodeBody["params"]): NodeBody["params"] {
  const account = currentAccount();
  if (params.privacyLevel || !account?.shortAddress) return params;
  return { ...params, privacyLevel: getDAZAccountPrivacyLevel(account as DAZAccount) };
}

/** The node's message may repeat the call's parameters, so keys are removed from it. */
function jsonRpcFailureOf({ params }: NodeBody, status: number, { code, message }: RpcError) {
  const redacted = redactSensitive({ params, message }) as { message: string };
  return new JsonRpcFailure(status, Number(code), redacted.message);
}

/** Returns the call's result, not validated. Without `networkMode`, the call goes to the current network's node. */
export async function post(
  path: string,
  body: NodeBody,
  networkMode: NetworkMode = useUserStore.getState().currentAccountNetworkMode,
): Promise<unknown> {
  const { customizedNetworks } = useUserStore.getState();
  const baseURL = getSuperNodePlusBaseURLByNetworkMode(networkMode, customizedNetworks);
  const request = { baseURL, path: `/v1${path}` };
  const log = createCallLog(body.method, requestUrl(request), networkMode);
  log("request");

  let answer: HttpResponse;
  try {
    const data = { ...body, params: withPrivacyLevel(body.params) };
    answer = await client.post(request.path, data, { baseURL });
  } catch (failure) {
    if (!(failure instanceof HttpError)) throw failure;
    const error = rpcErrorOf(failure.response?.data);
    const isRpcError = typeof error?.code === "number";
    log("error", failure.status, isRpcError ? error.code : failure.code);
    throw isRpcError ? jsonRpcFailureOf(body, failure.status ?? 0, error) : failure;
  }

  // If the response isn't JSON, it came from a proxy or the like, not from the node. Check that here, because callers
  // that ignore the result wouldn't notice.
  if (Object(answer.data) !== answer.data) {
    log("error", answer.status, "NO_JSON");
    throw new InvalidResponseError();
  }
  const error = rpcErrorOf(answer.data);
  log(error ? "error" : "response", answer.status, error?.code);
  if (error) throw jsonRpcFailureOf(body, answer.status, error);
  return (answer.data as { result?: unknown }).result;
}

export const callNode = (
  method: string,
  params: Record<string, unknown>,
  networkMode?: NetworkMode,
): Promise<unknown> => post("/", { ...baseAPIBody, method, params }, networkMode);
