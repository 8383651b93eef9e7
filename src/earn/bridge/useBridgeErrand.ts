import type { PaymentErrand } from "@/chain/payment/confirm/errand";
import { accountNetworkMode, type UserAccount } from "@/user/accounts/account";
import { depositKeeper, legacyDepositKeeper, mayPay } from "./depositKeeper";

declare module "@/chain/payment/confirm/orderErrand" {
  interface PaymentOrders {
    /** KELV for an order at the bridge. */
    bridge: { orderId: string };
  }
}

/** An order is paid once: not while an earlier payment may still arrive, and not after it has. */
export function useBridgeErrand(
  { orderId }: { orderId: string },
  { account }: { account: UserAccount },
): PaymentErrand {
  const check = () => mayPay(orderId);
  const payer = { payer: account.shortAddress ?? "", networkMode: accountNetworkMode(account) };
  return {
    checks: { continue: check, verified: check },
    keeper: depositKeeper(orderId, payer),
    legacyKeeper: legacyDepositKeeper(orderId, payer),
  };
}
