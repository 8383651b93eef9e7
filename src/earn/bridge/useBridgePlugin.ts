import type { PaymentPlugin } from "@/chain/payment/confirm/plugin";
import { accountNetworkMode, type UserAccount } from "@/user/accounts/account";
import { depositRecorder, legacyDepositRecorder, assertPayable } from "./depositRecorder";

declare module "@/chain/payment/confirm/orderPlugin" {
  interface PaymentOrders {
    /** A KELV payment for a bridge order. */
    bridge: { orderId: string };
  }
}

/** Pays an order only once: not while an earlier payment may still go through, and not after it has. */
export function useBridgePlugin(
  { orderId }: { orderId: string },
  { account }: { account: UserAccount },
): PaymentPlugin {
  const check = () => assertPayable(orderId);
  const payer = { payer: account.shortAddress ?? "", networkMode: accountNetworkMode(account) };
  return {
    checks: { continue: check, verified: check },
    recorder: depositRecorder(orderId, payer),
    legacyRecorder: legacyDepositRecorder(orderId, payer),
  };
}
