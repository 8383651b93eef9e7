import { DEFAULT_TAB_SAFE_TOAST_OFFSET_ANDROID } from "@/base/config/constants";
import { toast, type ToastRequest } from "@/base/toast/toast";
import { shortenText } from "./shownText";

/** Shows all notices about DApps in the same place. Some quote a DApp, so they're shortened. */
export const showDappToast = (type: ToastRequest["type"], text1: string, text2?: string): void =>
  toast.show({
    type,
    text1: shortenText(text1),
    text2: text2 && shortenText(text2),
    position: "bottom",
    bottomOffset: DEFAULT_TAB_SAFE_TOAST_OFFSET_ANDROID,
  });
