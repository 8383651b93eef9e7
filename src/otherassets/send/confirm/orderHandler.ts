// What the owner of an order has to say while the order is paid from here.
import type { NetworkMode } from "@/base/config/networkModes";
import { fetchDependency } from "@/base/dependencies/dependencies";
import { type SavedRequest, senderAndNonceOf } from "../../relays/saved/savedRequest";
import type { PlannedTransfer } from "../../transfers/plannedTransfer";
import type { OtherAssetsSendSummaryParams } from "../sendSummaryParams";
import type { HasPaid } from "./paidCheck";
import { directSendKey } from "./sendKey";

/** Names one payment: by its key a transfer that the wallet signs and keeps, by its nonce a request to a relay. */
export type OrderPaymentName = { network: string; address: string; key?: string; nonce?: string };

export type OrderPayment = {
  buyOrderId: string;
  networkMode: NetworkMode;
  name: OrderPaymentName;
  hasPaid?: HasPaid;
};

/**
 * The order's owner, for one payment; nothing for a transfer that pays no order. Rejects while he can't be had: then the
 * order isn't paid.
 */
export async function orderHandlerOf(
  params: OtherAssetsSendSummaryParams,
  transfer: PlannedTransfer,
) {
  const { buyOrderId } = params;
  if (!buyOrderId) return undefined;
  const { check, onRefused, markPaid } = await fetchDependency("buyOrders");
  const { networkMode, asset, from } = transfer;
  const { network } = asset;
  const payment = (name: OrderPaymentName): OrderPayment => ({ buyOrderId, networkMode, name });
  const kept = payment({ network, address: from, key: directSendKey(transfer, buyOrderId) });
  return {
    checkTransfer: (id: string) => check({ ...kept, hasPaid: (ids) => ids.includes(id) }, params),
    /** `hasPaid`: of a request that goes out again. */
    checkRequest: (request: SavedRequest, hasPaid?: HasPaid) => {
      const { sender: address, nonce } = senderAndNonceOf(request);
      return check({ ...payment({ network, address, nonce }), hasPaid }, params);
    },
    onTransferRefused: () => onRefused(kept),
    onPaid: (txHash: string) => markPaid(buyOrderId, txHash, network),
  };
}

export type OrderHandler = NonNullable<Awaited<ReturnType<typeof orderHandlerOf>>>;
