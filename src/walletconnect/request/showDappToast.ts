import { DEFAULT_TAB_SAFE_TOAST_OFFSET_ANDROID } from "@/base/config/constants";
import { toast, type ToastRequest } from "@/base/toast/toast";
import { shortenText } from "./shownText";

/** Every notice about DApps stands at the same place. Some repeat what a DApp has written. */
export const showDappToast = (type: ToastRequest["type"], text1: string, text2?: string): void =>
  toast.show({
    type,
    text1: shortenText(text1),
    text2: text2 && shortenText(text2),
    position: "bottom",
    bottomOffset: DEFAULT_TAB_SAFE_TOAST_OFFSET_ANDROID,
  });
