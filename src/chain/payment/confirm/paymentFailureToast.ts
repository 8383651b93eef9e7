import { DEFAULT_TAB_SAFE_TOAST_OFFSET_ANDROID } from "@/base/config/constants";
import { toast } from "@/base/toast/toast";

/** Also for a payment whose result page is up already. It stands clear of the button that leads home. */
export const showPaymentFailure = (text1: string, text2?: string): void =>
  toast.show({
    type: "error",
    position: "bottom",
    text1,
    text2,
    bottomOffset: DEFAULT_TAB_SAFE_TOAST_OFFSET_ANDROID,
  });

/** Nothing was paid now: an equal payment of before has arrived without his having seen it. */
export const warnOfEarlierPayment = (text1: string): void =>
  toast.show({
    type: "warning",
    position: "bottom",
    text1,
    visibilityTime: 10_000,
    bottomOffset: DEFAULT_TAB_SAFE_TOAST_OFFSET_ANDROID,
  });
