// Requests of the older accounts and to the name service, authorised with the key of this installation. When
// the node answers 401 it has not carried the request out: the key is renewed and the request sent once more.
// Nothing else is ever sent twice here.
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
 * Any network that the user has added may have given the one key of this installation. One that no request can carry
 * would never reach the node that renews it, and so shut the user out of all networks.
 */
const isUsable = (key: unknown): key is string =>
  typeof key === "string" && /^[\x20-\x7e]{1,4096}$/.test(key);

/** Without one, also when the store can't be read, the node asks for a new one. */
async function storedKey(): Promise<string | null> {
  const key = await deviceKey.read().catch(() => null);
  return isUsable(key) ? key : null;
}

const sendWithKey = (request: LegacyRequest, key: string | null) =>
  sendLegacyRequest(request, { Authorization: `Token ${key}` });

/** Asks the node for a device key, `payload` of the answer. */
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
/** The key that each network has given last. */
const lastKeys = new Map<NetworkMode, string>();

/** In place of the one that was refused. */
async function renewKey(networkMode: NetworkMode, rejectedKey: string | null): Promise<string> {
  return renewOnce(networkMode, async () => {
    // Of requests that left together one may be refused late, when the others have the new key already.
    const stored = await storedKey();
    if (stored && stored !== rejectedKey && stored === lastKeys.get(networkMode)) return stored;
    await deviceKey.forget().catch(() => undefined);
    const { payload } = await getApiKey(networkMode, useUserStore.getState().customizedNetworks);
    await deviceKey.save(payload).catch(() => undefined);
    lastKeys.set(networkMode, payload);
    return payload;
  });
}

/** Gets a key ahead of the first request. Without success that request gets one itself. */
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

/** Both give the answer's body and fail with an `ApiError`. */
export const legacyNodeClient = {
  get: (path: string, options?: Options) => send({ verb: "get", path, ...options }),
  post: (path: string, body: object, options?: Options) =>
    send({ verb: "post", path, body, ...options }),
};
