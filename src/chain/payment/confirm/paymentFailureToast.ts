import { DEFAULT_TAB_SAFE_TOAST_OFFSET_ANDROID } from "@/base/config/constants";
import { toast } from "@/base/toast/toast";

/** Appears above the button of the result page, which may already be open. */
export const showPaymentFailure = (
  text1: string,
  text2?: string,
  type: "error" | "warning" = "error",
): void =>
  toast.show({
    type,
    position: "bottom",
    text1,
    text2,
    bottomOffset: DEFAULT_TAB_SAFE_TOAST_OFFSET_ANDROID,
  });
