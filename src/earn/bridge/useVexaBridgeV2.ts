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

/** An order's, or that of the form, which makes new ones. */
type Page = { orderId?: string };

const isOfPage = (flow: string, { orderId }: Page): boolean =>
  orderId === undefined
    ? flow === NEW_ORDER_FLOW
    : [bridgeFlows.deposit(orderId), bridgeFlows.refund(orderId)].includes(flow);

/**
 * What can be done on the bridge's contract, one thing at a time. On a screen with several pages a failure shows on its
 * own one alone; who is elsewhere by then reads it in a toast.
 */
export function useVexaBridgeV2(page?: Page) {
  const { account } = useVexaWallet();
  const isInline = (flow: string) => !page || isOfPage(flow, page);
  const { run, running, isBusy, failure, clearFailure } = useFlow({ isInline });
  return {
    isPending: isBusy,
    /** "createOrder", "computeDeposit", "transferWKELV", "refund", or none. */
    currentStep: running?.lastStep === "createOrder" ? "computeDeposit" : running?.step,
    error: failure && isInline(failure.flow) ? failure.text : undefined,
    clearError: clearFailure,
    /** `amount` in coins. The order waits for its deposit. */
    createWKELVtoKELVOrder: (amount: string, norvaneAddress: string) =>
      run(account, earnFlow(NEW_ORDER_FLOW, undefined, "own:earn.orderFailed"), (write) =>
        createWKELVtoKELVOrder(account!, write, { amount, norvaneAddress }),
      ),
    /** Gives the transaction; nothing where the order takes no deposit any more. */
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
