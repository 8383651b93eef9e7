// What the owner of an order has to say while the order is paid from here.
import type { NetworkMode } from "@/base/config/networkModes";
import { type SavedRequest, senderAndNonceOf } from "../../relays/saved/savedRequest";
import { type PlannedTransfer, TransferRefused } from "../../transfers/plannedTransfer";
import type { OtherAssetsSendSummaryParams } from "../sendSummaryParams";
import { directSendKey } from "./sendKey";

/** Names one payment: by its key a transfer that the wallet signs and keeps, by its nonce a request to a relay. */
export type OrderPaymentName = { network: string; address: string; key?: string; nonce?: string };

export type OrderPayment = {
  buyOrderId: string;
  networkMode: NetworkMode;
  name: OrderPaymentName;
};

type OrderJoins = {
  /** Awaited before every broadcast or post that pays the order, a repeated one too; a throw stops it. */
  check: (payment: OrderPayment, params: OtherAssetsSendSummaryParams) => unknown;
  /** This payment can never go through any more. */
  onRefused: (payment: OrderPayment) => unknown;
};

/** As long as nobody answers for orders, none is paid. */
let joins: OrderJoins = {
  check: () => {
    throw new TransferRefused({ key: "trade:detail.paymentChanged" });
  },
  onRefused: () => undefined,
};

/** Handed in at start: orders lie above those who pay them. */
export const setBuyOrderJoins = (given: OrderJoins): void => {
  joins = given;
};

/** The order's owner, for one payment. Nothing for a transfer that pays no order. */
export function orderOwnerOf(params: OtherAssetsSendSummaryParams, transfer: PlannedTransfer) {
  const { buyOrderId } = params;
  if (!buyOrderId) return undefined;
  const { check, onRefused } = joins;
  const { networkMode, asset, from } = transfer;
  const { network } = asset;
  const payment = (name: OrderPaymentName): OrderPayment => ({ buyOrderId, networkMode, name });
  const kept = payment({ network, address: from, key: directSendKey(transfer, buyOrderId) });
  return {
    checkTransfer: () => check(kept, params),
    checkRequest: (request: SavedRequest) => {
      const { sender: address, nonce } = senderAndNonceOf(request);
      return check(payment({ network, address, nonce }), params);
    },
    onTransferRefused: () => onRefused(kept),
  };
}

export type OrderOwner = NonNullable<ReturnType<typeof orderOwnerOf>>;
