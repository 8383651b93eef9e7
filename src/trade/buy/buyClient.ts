// The service that sells KELV, DORU and tokens. Every request is made for one account: its orders are nobody else's,
// whoever is the current one by the time of the answer.
import { fieldsOf } from "@/base/answers/fieldsOf";
import { readAnswer } from "@/base/answers/readAnswer";
import {
  anything,
  flag,
  listOf,
  record,
  time,
  type Schema,
  type ReadBy,
} from "@/base/answers/readers";
import { getDAZAccountPrivacyLevel } from "@/base/addresses/addresses";
import { API_ERROR_TYPE, PrivacyLevel, type ApiErrorType } from "@/base/config/constants";
import { ENV_CONFIG } from "@/base/config/env";
import type { NetworkMode } from "@/base/config/networkModes";
import { ApiFailure } from "@/base/failures/apiFailure";
import { dynamicHttpClient, type HttpOptions } from "@/base/http/httpClient";
import { HttpFailure, type HttpAnswer } from "@/base/http/httpFailure";
import { logRequest } from "@/base/http/requestLog";
import { getBuyKelvBaseURL } from "@/base/network/endpoints";
import { isDAZAccount, type UserAccount } from "@/user/accounts/account";
import { currentAccount, useUserStore } from "@/user/accounts/useUserStore";
import {
  createdOrder,
  payOrderDetails,
  type PayOrderDetails,
  type PayOrderRequest,
} from "./payOrder";
import { amountText, purchaseOptions, type PurchaseOptions } from "./purchaseOptions";

/** Whose orders a request is about. */
export type BuyOwner = {
  networkMode: NetworkMode;
  /** Empty for a legacy account, and without one. */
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

const TYPE_OF_STATUS: Partial<Record<number, ApiErrorType>> = {
  400: API_ERROR_TYPE.BAD_REQUEST_ERROR,
  403: API_ERROR_TYPE.UNAUTHORIZED_ERROR,
  404: API_ERROR_TYPE.INTERNAL_ERROR,
  429: API_ERROR_TYPE.TOO_MANY_REQUESTS_ERROR,
};

function toFailure(failure: unknown): ApiFailure {
  if (!(failure instanceof HttpFailure)) {
    return new ApiFailure(API_ERROR_TYPE.INTERNAL_ERROR, failure);
  }
  const { code, status = 0, response } = failure;
  return code === "ERR_NETWORK"
    ? new ApiFailure(API_ERROR_TYPE.NETWORK_ERROR, failure, failure)
    : new ApiFailure(
        TYPE_OF_STATUS[status] ?? API_ERROR_TYPE.SERVER_ERROR,
        response?.data,
        failure,
      );
}

const kavoBuyClient = dynamicHttpClient(
  undefined,
  { "X-API-Key": ENV_CONFIG.NODE_API_KEY },
  {
    ended: (_, end) => {
      if (!(end instanceof HttpFailure)) return;
      logRequest({ url: "" }, end, fieldsOf(end.response?.data).error_description ?? "");
    },
  },
);

/** Every failure is an `ApiFailure`; its data are the body of the answer. */
async function ask<T>(
  owner: BuyOwner,
  reader: Schema<T>,
  send: (options: HttpOptions) => Promise<HttpAnswer>,
): Promise<T> {
  const { networkMode, detectorRootKey, privacyLevel } = owner;
  try {
    const { data } = await send({
      baseURL: `${getBuyKelvBaseURL(networkMode)}/v1`,
      headers: { "X-Detector-Root-Key": detectorRootKey, "X-Privacy-Level": privacyLevel },
      networkMode,
    });
    return readAnswer(reader, data);
  } catch (error) {
    throw toFailure(error);
  }
}

/** Resolves to the new order's id. */
export const createPayOrder = async (
  request: PayOrderRequest,
  owner = currentBuyOwner(),
): Promise<number> =>
  (await ask(owner, createdOrder, (options) => kavoBuyClient.post("/pay-orders", request, options)))
    .id;

export const getPurchaseOptions = (owner = currentBuyOwner()): Promise<PurchaseOptions> =>
  ask(owner, purchaseOptions, (options) => kavoBuyClient.get("/orders/purchase-options", options));

/** The account's orders, of one asset or of all. */
export const getOrderHistory = (
  assetId?: string,
  owner = currentBuyOwner(),
): Promise<PayOrderDetails[]> =>
  ask(owner, listOf(payOrderDetails), (options) =>
    kavoBuyClient.get("/orders", { ...options, params: { assetId } }),
  );

/** An answer about another order is none. */
export const getOrderDetails = (
  orderId: number,
  owner = currentBuyOwner(),
): Promise<PayOrderDetails> => {
  const thisOrder: Schema<PayOrderDetails> = (value) => {
    const order = payOrderDetails(value);
    return order?.id === orderId ? order : undefined;
  };
  return ask(owner, thisOrder, (options) => kavoBuyClient.get(`/orders/${orderId}`, options));
};

/** The service finds a payment by itself: no screen tells it of one. */
export const notifyPayment = (notice: object, owner = currentBuyOwner()): Promise<unknown> =>
  ask(
    owner,
    (value) => anything(value) ?? null,
    (options) => kavoBuyClient.post("/order/notify-payment", notice, options),
  );

/** The bonus that comes with bought KELV. */
const airdropInfo = record(
  { enabled: flag },
  {
    startTime: time,
    endTime: time,
    /** Both in 10^-18 of a coin. */
    totalLimit: amountText,
    totalAirdropped: amountText,
    /** Coins of the bonus for one KELV. */
    ratio: amountText,
  },
);
export type AirdropInfo = ReadBy<typeof airdropInfo>;

export const getAirdropInfo = (owner = currentBuyOwner()): Promise<AirdropInfo> =>
  ask(owner, airdropInfo, (options) => kavoBuyClient.get("/airdrop", options));
