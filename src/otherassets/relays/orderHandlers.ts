// Orders that are paid from here belong to higher layers of the code. Those layers provide these handlers, which check
// payments and are notified of the results.
import type { OtherAssetsNetwork } from "@/base/config/otherAssets";
import { fetchDependency } from "@/base/dependencies/dependencies";
import type { OrderPayment } from "../send/confirm/orderHandler";
import type { OtherAssetsSendSummaryParams } from "../send/sendSummaryParams";
import type { FinalRequestOutcome } from "./saved/requestOutcome";
import type { SavedRequest } from "./saved/savedRequest";

type RequestHandler = {
  /** Called when a saved request has ended. The request is removed afterward, or stays if this fails. */
  onRequestEnded: (request: SavedRequest, outcome: FinalRequestOutcome) => void | Promise<void>;
};

export type BuyOrderHandler = RequestHandler & {
  /**
   * Awaited before a payment for the order is sent, even if it was sent before. If it throws, the payment isn't sent.
   */
  check: (payment: OrderPayment, params: OtherAssetsSendSummaryParams) => unknown;
  /** Called when a transfer that the wallet broadcast itself can no longer go through. */
  onTransferFailed: (payment: OrderPayment) => unknown;
  markPaid: (buyOrderId: string, txHash: string, network: OtherAssetsNetwork) => void;
};

export type SwapDepositHandler = RequestHandler & {
  /** Never rejects. Without a key, the notification isn't signed. */
  notify: (deposit: {
    networkMode: string;
    swapId: string;
    txHash: string;
    privateKey: string | undefined;
  }) => Promise<void>;
};

declare module "@/base/dependencies/dependencies" {
  interface Dependencies {
    buyOrders: BuyOrderHandler;
    swapDeposits: SwapDepositHandler;
  }
}

/** The handlers of the orders that a request pays. Rejects if one of them can't be loaded. */
export const orderHandlersOf = async ({
  buyOrderId,
  swapId,
}: {
  buyOrderId?: string;
  swapId?: string;
}): Promise<RequestHandler[]> => [
  ...(buyOrderId ? [await fetchDependency("buyOrders")] : []),
  ...(swapId ? [await fetchDependency("swapDeposits")] : []),
];
