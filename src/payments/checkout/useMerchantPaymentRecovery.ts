import { useEffect, useEffectEvent, useState } from "react";
import { useCurrentAccount } from "@/user/accounts/useUserStore";
import { useMiningPaymentStore, type MerchantPayRequest } from "@/user/useMiningPaymentStore";
import {
  getMerchantRecovery,
  resumeMerchantPayment,
  useMerchantPaymentRecoveryStore,
} from "./recovery";
import { useShopReturn } from "./useShopReturn";

/** What is known of an earlier payment of this order by the current account. */
export function usePreviousMerchantPayment(request: MerchantPayRequest | undefined) {
  // Another account has other records.
  useCurrentAccount();
  return useMerchantPaymentRecoveryStore((state) => getMerchantRecovery(request, state));
}

/** The same, and the way to the shop's own word on it. */
export function useMerchantPaymentRecovery(request: MerchantPayRequest | undefined) {
  const { hasShop, goBack } = useShopReturn();
  const recovery = usePreviousMerchantPayment(request);

  /** The payment that the checkout page is about to show. */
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
