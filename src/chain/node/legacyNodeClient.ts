// Requests for legacy accounts and to the name service, authorized with this installation's device key. Status 401
// means that the node hasn't executed the request, so the key is renewed and the request is sent again. After any other
// error, requests must not be resent, since they may be payments.
import { fieldsOf } from "@/base/validation/fieldsOf";
import { retry } from "@/base/async/retry";
import { createSingleFlight } from "@/base/async/singleFlight";
import { getDeviceId } from "@/base/config/deviceId";
import type { CustomizedNetwork, NetworkMode } from "@/base/config/networkModes";
import { ApiError } from "@/base/errors/apiError";
import { HttpError } from "@/base/http/httpError";
import { getAppIdByNetworkMode } from "@/base/network/endpoints";
import { useUserStore } from "@/user/accounts/useUserStore";
import { deviceKey } from "./deviceKey";
import { methodOf, sendLegacyRequest, type LegacyRequest } from "./legacyHttpClient";
import { isTaskExecution, toApiError } from "./toApiError";

const THREE_ATTEMPTS = { delays: [0, 0] };

/**
 * Whether the key can be sent in a header. All networks share one key, which may come from a network that the user
 * added. With an unusable one, requests would never reach the node, the key would never be renewed, and the user would
 * be locked out of all networks.
 */
const isUsable = (key: unknown): key is string =>
  typeof key === "string" && /^[\x20-\x7e]{1,4096}$/.test(key);

/** Null if there's no usable key, or if it can't be read. The node then rejects the request, and the key is renewed. */
async function storedKey(): Promise<string | null> {
  const key = await deviceKey.read().catch(() => null);
  return isUsable(key) ? key : null;
}

const sendWithKey = (request: LegacyRequest, key: string | null) =>
  sendLegacyRequest(request, { Authorization: `Token ${key}` });

/** Requests a device key, and returns it as `payload`. */
export async function getApiKey(
  networkMode: NetworkMode,
  customizedNetworks: readonly CustomizedNetwork[],
): Promise<{ payload: string }> {
  const request: LegacyRequest = {
    verb: "post",
    path: "/v1/json-rpc/onboarding",
    body: {
      deviceId: await getDeviceId(),
      appId: getAppIdByNetworkMode(networkMode, customizedNetworks),
    },
    networkMode,
  };
  return retry(async () => {
    try {
      const answer = await sendWithKey(request, await storedKey());
      const { payload } = fieldsOf(answer);
      if (isUsable(payload)) return { payload };
    } catch (error) {
      throw toApiError(error);
    }
    throw new ApiError("SERVER_ERROR");
  }, THREE_ATTEMPTS);
}

const renewOnce = createSingleFlight<string>();
/** The latest key from each network. */
const lastKeys = new Map<NetworkMode, string>();

/** Replaces a key that the node has rejected. */
async function renewKey(networkMode: NetworkMode, rejectedKey: string | null): Promise<string> {
  return renewOnce(networkMode, async () => {
    // If several requests were sent with the old key, one may be rejected after the others have already renewed it.
    const stored = await storedKey();
    if (stored && stored !== rejectedKey && stored === lastKeys.get(networkMode)) return stored;
    await deviceKey.forget().catch(() => undefined);
    const { payload } = await getApiKey(networkMode, useUserStore.getState().customizedNetworks);
    await deviceKey.save(payload).catch(() => undefined);
    lastKeys.set(networkMode, payload);
    return payload;
  });
}

/** Gets a key ahead of the first request. If this fails, that request gets one itself. */
export async function ensureDeviceKey(): Promise<void> {
  if (await storedKey()) return;
  await renewKey(useUserStore.getState().currentAccountNetworkMode, null).catch(() => undefined);
}

async function sendWithNewKey(
  request: LegacyRequest,
  rejectedKey: string | null,
  rejection: HttpError,
): Promise<unknown> {
  const method = methodOf(request.body);
  const toSendError = (error: ApiError, cause: unknown) =>
    isTaskExecution(method)
      ? new ApiError("INTERNAL_ERROR", error.data, cause)
      : new ApiError("SERVER_ERROR", rejection.response?.data, cause);

  const key = await renewKey(
    request.networkMode ?? useUserStore.getState().currentAccountNetworkMode,
    rejectedKey,
  ).catch((error: ApiError) => {
    throw toSendError(error, rejection);
  });
  return sendWithKey(request, key).catch((error: unknown) => {
    throw toSendError(toApiError(error, method), error);
  });
}

async function send(request: LegacyRequest): Promise<unknown> {
  const key = await storedKey();
  try {
    return await sendWithKey(request, key);
  } catch (error) {
    if (error instanceof HttpError && error.status === 401) {
      return sendWithNewKey(request, key, error);
    }
    throw toApiError(error, methodOf(request.body));
  }
}

type Options = Pick<LegacyRequest, "baseURL" | "networkMode">;

/** Both return the response's body, and reject with an `ApiError`. */
export const legacyNodeClient = {
  get: (path: string, options?: Options) => send({ verb: "get", path, ...options }),
  post: (path: string, body: object, options?: Options) =>
    send({ verb: "post", path, body, ...options }),
};
