import { useVexaWallet } from "../wallet/useVexaWallet";
import { useFlow } from "../write/useFlow";
import { bridgeFlows, earnFlow } from "../write/writeNote";
import {
  createWKELVtoKELVOrder,
  type ReadOrder,
  refundOrder,
  sendWKELVToDeposit,
} from "./bridgeContract";

const NEW_ORDER_FLOW = "bridge order";

/** The page of an order or, without `orderId`, the form for a new one. */
type Page = { orderId?: string };

const isOfPage = (flow: string, { orderId }: Page): boolean =>
  orderId === undefined
    ? flow === NEW_ORDER_FLOW
    : [bridgeFlows.deposit(orderId), bridgeFlows.refund(orderId)].includes(flow);

/**
 * Actions on the bridge's contract, one at a time. If a screen has several pages, a failure shows only on the page that
 * it belongs to. If the user has left that page, a toast shows it.
 */
export function useVexaBridgeV2(page?: Page) {
  const { account } = useVexaWallet();
  const isInline = (flow: string) => !page || isOfPage(flow, page);
  const { run, running, isBusy, failure, clearFailure } = useFlow({ isInline });
  return {
    isPending: isBusy,
    /** "createOrder", "computeDeposit", "transferWKELV", "refund", or undefined. */
    currentStep: running?.lastStep === "createOrder" ? "computeDeposit" : running?.step,
    error: failure && isInline(failure.flow) ? failure.text : undefined,
    clearError: clearFailure,
    /** `amount` in coins. The new order still needs its deposit. */
    createWKELVtoKELVOrder: (amount: string, norvaneAddress: string) =>
      run(account, earnFlow(NEW_ORDER_FLOW, undefined, "own:earn.orderFailed"), (write) =>
        createWKELVtoKELVOrder(account!, write, { amount, norvaneAddress }),
      ),
    /** The result's value is the transaction's hash, or undefined if the order no longer accepts a deposit. */
    sendWKELVToDeposit: (orderId: string, readOrder: ReadOrder) =>
      run(
        account,
        earnFlow(bridgeFlows.deposit(orderId), undefined, "own:earn.transferFailed"),
        (write) => sendWKELVToDeposit(account!, write, orderId, readOrder),
      ),
    refundOrder: (orderId: string) =>
      run(
        account,
        earnFlow(
          bridgeFlows.refund(orderId),
          "tradeAndEarn:bridge.v2.orderCancelled",
          "own:earn.refundFailed",
        ),
        (write) => refundOrder(account!, write, orderId),
      ),
  };
}

export type VexaBridge = ReturnType<typeof useVexaBridgeV2>;
