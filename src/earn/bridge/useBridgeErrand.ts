import type { PaymentErrand } from "@/chain/payment/confirm/errand";
import { useTranslation } from "@/i18n/useTranslation";
import { accountNetworkMode, type UserAccount } from "@/user/accounts/account";
import { depositKeeper, legacyDepositKeeper } from "./depositKeeper";
import { useBridgeOrdersStore } from "./useBridgeOrdersStore";
import { useDepositNoteStore } from "./useDepositNoteStore";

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
  const { t } = useTranslation("otherAssets");
  const mayPay = async () => {
    await Promise.all([
      useBridgeOrdersStore.persist.whenLoaded(),
      useDepositNoteStore.persist.whenLoaded(),
    ]);
    const order = useBridgeOrdersStore.getState().orders.find((one) => one.orderId === orderId);
    const isNoted = useDepositNoteStore.getState().notes.some((note) => note.orderId === orderId);
    if (isNoted || order?.depositTxHash) throw new Error(t("send.previousTransferPendingHint"));
  };
  const payer = { payer: account.shortAddress ?? "", networkMode: accountNetworkMode(account) };
  return {
    checks: { continue: mayPay, verified: mayPay },
    keeper: depositKeeper(orderId, payer),
    legacyKeeper: legacyDepositKeeper(orderId, payer),
  };
}
