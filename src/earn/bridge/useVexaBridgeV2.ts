import { useVexaWallet } from "../wallet/useVexaWallet";
import { useFlow } from "../write/useFlow";
import { bridgeFlows, earnFlow } from "../write/writeNote";
import {
  createWKELVtoKELVOrder,
  type ReadOrder,
  refundOrder,
  sendWKELVToDeposit,
} from "./bridgeContract";

/** What can be done on the bridge's contract, one thing at a time. Failures show where `error` stands. */
export function useVexaBridgeV2() {
  const { account } = useVexaWallet();
  const { run, running, isBusy, error, clearError } = useFlow({ isInline: true });
  return {
    isPending: isBusy,
    /** "createOrder", "computeDeposit", "transferWKELV", "refund", or none. */
    currentStep: running?.lastStep === "createOrder" ? "computeDeposit" : running?.step,
    error,
    clearError,
    /** `amount` in coins. The order waits for its deposit. */
    createWKELVtoKELVOrder: (amount: string, norvaneAddress: string) =>
      run(account, earnFlow("bridge order", undefined, "own:earn.orderFailed"), (write) =>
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
