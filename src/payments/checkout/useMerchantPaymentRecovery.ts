import { useEffect, useEffectEvent, useState } from "react";
import { useCurrentAccount } from "@/user/accounts/useUserStore";
import { useMiningPaymentStore, type MerchantPayRequest } from "@/user/useMiningPaymentStore";
import {
  getMerchantRecovery,
  resumeMerchantPayment,
  useMerchantPaymentRecoveryStore,
} from "./recovery";
import { useShopReturn } from "./useShopReturn";

/** The record of an earlier payment for this order by the current account. */
export function usePreviousMerchantPayment(request: MerchantPayRequest | undefined) {
  // Rerenders when the user switches accounts, since `getMerchantRecovery` reads the current one.
  useCurrentAccount();
  return useMerchantPaymentRecoveryStore((state) => getMerchantRecovery(request, state));
}

/**
 * Returns the record of an earlier payment for this order, and `resume`, which takes the user to the shop's page about
 * that payment.
 */
export function useMerchantPaymentRecovery(request: MerchantPayRequest | undefined) {
  const { hasShop, goBack } = useShopReturn();
  const recovery = usePreviousMerchantPayment(request);

  /** Hash of the payment that the checkout page is about to show. */
  const [resumed, setResumed] = useState<string>();
  const isPageReady = useMiningPaymentStore(
    ({ successResult }) =>
      resumed !== undefined &&
      successResult?.txHash === resumed &&
      successResult.returnPageReady === true,
  );
  const showPage = useEffectEvent(() => goBack());
  useEffect(() => {
    if (isPageReady) showPage();
  }, [isPageReady]);

  const resume = () => {
    const record = getMerchantRecovery(request);
    if (!record) return;
    resumeMerchantPayment(record);
    if (hasShop) setResumed(record.txHash);
    else goBack();
  };
  return { recovery, resume };
}
