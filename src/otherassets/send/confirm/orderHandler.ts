// Lets the feature that owns an order check and record its payment.
import type { NetworkMode } from "@/base/config/networkModes";
import { fetchDependency } from "@/base/dependencies/dependencies";
import { type SavedRequest, senderAndNonceOf } from "../../relays/saved/savedRequest";
import type { PlannedTransfer } from "../../transfers/plannedTransfer";
import type { OtherAssetsSendSummaryParams } from "../sendSummaryParams";
import type { HasPaid } from "./paidCheck";
import { directSendKey } from "./sendKey";

/** Identifies a payment: by its key if the wallet broadcasts it, by its nonce if a relay does. */
export type OrderPaymentName = { network: string; address: string; key?: string; nonce?: string };

export type OrderPayment = {
  buyOrderId: string;
  networkMode: NetworkMode;
  name: OrderPaymentName;
  hasPaid?: HasPaid;
};

/**
 * The handler of the order for this payment, or undefined if the transfer doesn't pay an order. Rejects if the
 * handler's code can't be loaded, so that no order is paid without it.
 */
export async function orderHandlerOf(
  params: OtherAssetsSendSummaryParams,
  transfer: PlannedTransfer,
) {
  const { buyOrderId } = params;
  if (!buyOrderId) return undefined;
  const { check, onTransferFailed, markPaid } = await fetchDependency("buyOrders");
  const { networkMode, asset, from } = transfer;
  const { network } = asset;
  const payment = (name: OrderPaymentName): OrderPayment => ({ buyOrderId, networkMode, name });
  const kept = payment({ network, address: from, key: directSendKey(transfer, buyOrderId) });
  return {
    checkTransfer: (id: string) => check({ ...kept, hasPaid: (ids) => ids.includes(id) }, params),
    /** Pass `hasPaid` for a request that is being posted again. */
    checkRequest: (request: SavedRequest, hasPaid?: HasPaid) => {
      const { sender: address, nonce } = senderAndNonceOf(request);
      return check({ ...payment({ network, address, nonce }), hasPaid }, params);
    },
    onTransferFailed: () => onTransferFailed(kept),
    onPaid: (txHash: string) => markPaid(buyOrderId, txHash, network),
  };
}

export type OrderHandler = NonNullable<Awaited<ReturnType<typeof orderHandlerOf>>>;
