// What the single-account and the public interface of a node have in common. Bodies here hold private keys:
// the log hides them by their names.
import type { NetworkMode } from "@/app/base/config/networkModes";
import {
  dynamicHttpClient,
  type HttpHeaders,
  type HttpHooks,
  type HttpRequest,
} from "@/app/base/http/httpClient";
import { logEveryRequest } from "@/app/base/http/requestLog";
import { getAppIdByNetworkMode, getBaseURLByNetworkMode } from "@/app/base/network/endpoints";
import { useUserStore } from "../accounts/useUserStore";
import { refusalIn } from "./apiFailures";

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

const prepare = (request: HttpRequest): HttpRequest => {
  if (request.baseURL) return request;
  const { customizedNetworks, currentAccountNetworkMode } = useUserStore.getState();
  const networkMode = request.networkMode ?? currentAccountNetworkMode;
  return {
    ...request,
    networkMode,
    baseURL: getBaseURLByNetworkMode(networkMode, customizedNetworks),
    data: withAppId(request.data, getAppIdByNetworkMode(networkMode, customizedNetworks)),
  };
};

const ended: HttpHooks["ended"] = (request, end) =>
  logEveryRequest(request, ("data" in end && methodOf(request.data) && refusalIn(end)) || end);

const client = dynamicHttpClient(undefined, undefined, { prepare, ended });

/** The answer's body. Fails with an `HttpFailure`, also for a JSON-RPC error in a good answer. */
export async function sendLegacyRequest(
  { verb, path, body, baseURL, networkMode }: LegacyRequest,
  headers: HttpHeaders,
): Promise<unknown> {
  const options = { headers, baseURL, networkMode };
  const answer = await (verb === "get"
    ? client.get(path, options)
    : client.post(path, body, options));
  const refusal = methodOf(body) && refusalIn(answer);
  if (refusal) throw refusal;
  return answer.data;
}
