import { DEFAULT_TAB_SAFE_TOAST_OFFSET_ANDROID } from "@/base/config/constants";
import { toast, type ToastRequest } from "@/base/toast/toast";

/** Every notice about DApps stands at the same place. */
export const tell = (type: ToastRequest["type"], text1: string, text2?: string): void =>
  toast.show({
    type,
    text1,
    text2,
    position: "bottom",
    bottomOffset: DEFAULT_TAB_SAFE_TOAST_OFFSET_ANDROID,
  });
