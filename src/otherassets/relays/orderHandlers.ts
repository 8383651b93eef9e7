// Orders lie above those who pay them from the other chains' wallets. What their owners have to say and to hear comes
// from there.
import type { OtherAssetsNetwork } from "@/base/config/otherAssets";
import { fetchDependency } from "@/base/dependencies/dependencies";
import type { OrderPayment } from "../send/confirm/orderHandler";
import type { OtherAssetsSendSummaryParams } from "../send/sendSummaryParams";
import type { FinalRequestOutcome } from "./saved/requestOutcome";
import type { SavedRequest } from "./saved/savedRequest";

type RequestHandler = {
  /** How a saved request has ended. It is removed after that, and stays when this fails. */
  onRequestEnded: (request: SavedRequest, outcome: FinalRequestOutcome) => void | Promise<void>;
};

export type BuyOrderHandler = RequestHandler & {
  /** Awaited before every broadcast or post that pays the order, a repeated one too; a throw stops it. */
  check: (payment: OrderPayment, params: OtherAssetsSendSummaryParams) => unknown;
  /** This payment can never go through any more. */
  onRefused: (payment: OrderPayment) => unknown;
  markPaid: (buyOrderId: string, txHash: string, network: OtherAssetsNetwork) => void;
};

export type SwapDepositHandler = RequestHandler & {
  /** Never rejects. Without a key the notice goes unsigned. */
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

/** Of the orders that a request pays. Rejects while one of them can't be had. */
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
