import type { PaymentPlugin } from "@/chain/payment/confirm/plugin";
import { accountNetworkMode, type UserAccount } from "@/user/accounts/account";
import { depositRecorder, legacyDepositRecorder, assertPayable } from "./depositRecorder";

declare module "@/chain/payment/confirm/orderPlugin" {
  interface PaymentOrders {
    /** KELV for an order at the bridge. */
    bridge: { orderId: string };
  }
}

/** An order is paid once: not while an earlier payment may still arrive, and not after it has. */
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
