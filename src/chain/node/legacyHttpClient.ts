// What the single-account and the public interface of a node have in common. Bodies here hold private keys:
// the log hides them by their names.
import type { NetworkMode } from "@/base/config/networkModes";
import {
  dynamicHttpClient,
  type HttpHeaders,
  type HttpHooks,
  type HttpRequest,
} from "@/base/http/httpClient";
import { logEveryRequest } from "@/base/http/requestLog";
import { getAppIdByNetworkMode, getBaseURLByNetworkMode } from "@/base/network/endpoints";
import { useUserStore } from "@/user/accounts/useUserStore";
import { KELV_METHODS } from "./methods";
import { errorInResponse } from "./toApiError";

export type LegacyRequest = {
  verb: "get" | "post";
  path: string;
  body?: object;
  /** Only for the name service, which has an address of its own. */
  baseURL?: string;
  /** Fixed by a run of several requests; without it the current one. */
  networkMode?: NetworkMode;
};

/** The JSON-RPC method of a request body, if it is one. */
export const methodOf = (body: unknown): string | undefined =>
  (body as { method?: string } | null | undefined)?.method;

/** An account's requests carry the application id of the network that they really go to. */
function withAppId(body: unknown, appID: string): unknown {
  const { params } = (body ?? {}) as { params?: { appID?: unknown } };
  return params?.appID ? { ...(body as object), params: { ...params, appID } } : body;
}

const isTransfer = ({ data }: HttpRequest) =>
  methodOf(data) === KELV_METHODS.kelvsn_userTransferToSingleRecipient;

const prepare = (request: HttpRequest): HttpRequest => {
  if (request.baseURL) return request;
  const { customizedNetworks, currentAccountNetworkMode } = useUserStore.getState();
  const networkMode = request.networkMode ?? currentAccountNetworkMode;
  return {
    ...request,
    networkMode,
    // When a connection that has served before breaks without an answer, a browser sends the request again by
    // itself, and money would go out twice. A transfer finds one that has served only soon after another
    // transfer; against that the server closes it (docs/building.md).
    omitCookies: isTransfer(request),
    baseURL: getBaseURLByNetworkMode(networkMode, customizedNetworks),
    data: withAppId(request.data, getAppIdByNetworkMode(networkMode, customizedNetworks)),
  };
};

const ended: HttpHooks["ended"] = (request, result) =>
  logEveryRequest(
    request,
    ("data" in result && methodOf(request.data) && errorInResponse(result)) || result,
  );

const client = dynamicHttpClient(undefined, undefined, { prepare, ended });

/** The answer's body. Fails with an `HttpError`, also for a JSON-RPC error in a good answer. */
export async function sendLegacyRequest(
  { verb, path, body, baseURL, networkMode }: LegacyRequest,
  headers: HttpHeaders,
): Promise<unknown> {
  const options = { headers, baseURL, networkMode };
  const answer = await (verb === "get"
    ? client.get(path, options)
    : client.post(path, body, options));
  const error = methodOf(body) && errorInResponse(answer);
  if (error) throw error;
  return answer.data;
}
