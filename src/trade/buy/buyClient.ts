// The service that sells KELV, DORU, and tokens. Each request belongs to the account it was made for, even if the user
// has switched to another one by the time the response arrives.
import { fieldsOf } from "@/base/validation/fieldsOf";
import { parseResponse } from "@/base/validation/parseResponse";
import {
  anything,
  flag,
  listOf,
  record,
  time,
  type Schema,
  type Infer,
} from "@/base/validation/schemas";
import { getDAZAccountPrivacyLevel } from "@/base/addresses/addresses";
import { API_ERROR_TYPE, PrivacyLevel, type ApiErrorType } from "@/base/config/constants";
import { ENV_CONFIG } from "@/base/config/env";
import type { NetworkMode } from "@/base/config/networkModes";
import { ApiError } from "@/base/errors/apiError";
import { dynamicHttpClient, type HttpOptions } from "@/base/http/httpClient";
import { HttpError, type HttpResponse } from "@/base/http/httpError";
import { logRequest } from "@/base/http/requestLog";
import { getBuyKelvBaseURL } from "@/base/network/endpoints";
import { isDAZAccount, type UserAccount } from "@/user/accounts/account";
import { currentAccount, useUserStore } from "@/user/accounts/useUserStore";
import {
  createdOrderSchema,
  payOrderDetailsSchema,
  type PayOrderDetails,
  type PayOrderRequest,
} from "./payOrder";
import { amountText, purchaseOptionsSchema, type PurchaseOptions } from "./purchaseOptions";

/** The account that a request is made for. */
export type BuyOwner = {
  networkMode: NetworkMode;
  /** Empty for a legacy account, or if there's no account. */
  detectorRootKey: string;
  privacyLevel: PrivacyLevel;
};

export const resolveBuyKelvPrivacyLevel = (account = currentAccount()): PrivacyLevel =>
  account && isDAZAccount(account) ? getDAZAccountPrivacyLevel(account) : PrivacyLevel.pseudonym;

export const buyOwnerOf = (
  account: UserAccount | undefined,
  networkMode: NetworkMode,
): BuyOwner => ({
  networkMode,
  detectorRootKey: account?.detectorRootKey ?? "",
  privacyLevel: account ? resolveBuyKelvPrivacyLevel(account) : PrivacyLevel.pseudonym,
});

export const currentBuyOwner = (): BuyOwner =>
  buyOwnerOf(currentAccount(), useUserStore.getState().currentAccountNetworkMode);

const ERROR_TYPE_BY_STATUS: Partial<Record<number, ApiErrorType>> = {
  400: API_ERROR_TYPE.BAD_REQUEST_ERROR,
  403: API_ERROR_TYPE.UNAUTHORIZED_ERROR,
  404: API_ERROR_TYPE.INTERNAL_ERROR,
  429: API_ERROR_TYPE.TOO_MANY_REQUESTS_ERROR,
};

function toApiError(error: unknown): ApiError {
  if (!(error instanceof HttpError)) {
    return new ApiError(API_ERROR_TYPE.INTERNAL_ERROR, error);
  }
  const { code, status = 0, response } = error;
  return code === "ERR_NETWORK"
    ? new ApiError(API_ERROR_TYPE.NETWORK_ERROR, error, error)
    : new ApiError(
        ERROR_TYPE_BY_STATUS[status] ?? API_ERROR_TYPE.SERVER_ERROR,
        response?.data,
        error,
      );
}

const kavoBuyClient = dynamicHttpClient(
  undefined,
  { "X-API-Key": ENV_CONFIG.NODE_API_KEY },
  {
    ended: (_, result) => {
      if (!(result instanceof HttpError)) return;
      logRequest({ url: "" }, result, fieldsOf(result.response?.data).error_description ?? "");
    },
  },
);

/**
 * Only rejects with an `ApiError`. Its `data` is the body of the service's response if there is one, or the error if
 * the network failed or the response is invalid. After a timeout, it's undefined.
 */
async function sendRequest<T>(
  owner: BuyOwner,
  schema: Schema<T>,
  send: (options: HttpOptions) => Promise<HttpResponse>,
): Promise<T> {
  const { networkMode, detectorRootKey, privacyLevel } = owner;
  try {
    const { data } = await send({
      baseURL: `${getBuyKelvBaseURL(networkMode)}/v1`,
      headers: { "X-Detector-Root-Key": detectorRootKey, "X-Privacy-Level": privacyLevel },
      networkMode,
    });
    return parseResponse(schema, data);
  } catch (error) {
    throw toApiError(error);
  }
}

/** Resolves to the new order's ID. */
export const createPayOrder = async (
  request: PayOrderRequest,
  owner = currentBuyOwner(),
): Promise<number> =>
  (
    await sendRequest(owner, createdOrderSchema, (options) =>
      kavoBuyClient.post("/pay-orders", request, options),
    )
  ).id;

export const getPurchaseOptions = (owner = currentBuyOwner()): Promise<PurchaseOptions> =>
  sendRequest(owner, purchaseOptionsSchema, (options) =>
    kavoBuyClient.get("/orders/purchase-options", options),
  );

/** The account's orders for one asset, or all of them. */
export const getOrderHistory = (
  assetId?: string,
  owner = currentBuyOwner(),
): Promise<PayOrderDetails[]> =>
  sendRequest(owner, listOf(payOrderDetailsSchema), (options) =>
    kavoBuyClient.get("/orders", { ...options, params: { assetId } }),
  );

/** Rejects if the response is for a different order. */
export const getOrderDetails = (
  orderId: number,
  owner = currentBuyOwner(),
): Promise<PayOrderDetails> => {
  const thisOrderSchema: Schema<PayOrderDetails> = (value) => {
    const order = payOrderDetailsSchema(value);
    return order?.id === orderId ? order : undefined;
  };
  return sendRequest(owner, thisOrderSchema, (options) =>
    kavoBuyClient.get(`/orders/${orderId}`, options),
  );
};

/** No screen uses this, since the service detects payments on its own. */
export const notifyPayment = (notice: object, owner = currentBuyOwner()): Promise<unknown> =>
  sendRequest(
    owner,
    (value) => anything(value) ?? null,
    (options) => kavoBuyClient.post("/order/notify-payment", notice, options),
  );

/** The bonus for buying KELV. */
const airdropInfoSchema = record(
  { enabled: flag },
  {
    startTime: time,
    endTime: time,
    /** Both in units of 10^-18 VEXA. */
    totalLimit: amountText,
    totalAirdropped: amountText,
    /** VEXA per KELV bought. */
    ratio: amountText,
  },
);
export type AirdropInfo = Infer<typeof airdropInfoSchema>;

export const getAirdropInfo = (owner = currentBuyOwner()): Promise<AirdropInfo> =>
  sendRequest(owner, airdropInfoSchema, (options) => kavoBuyClient.get("/airdrop", options));
