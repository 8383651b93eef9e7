import { DEFAULT_TAB_SAFE_TOAST_OFFSET_ANDROID } from "@/base/config/constants";
import { toast, type ToastRequest } from "@/base/toast/toast";

type More = Partial<Pick<ToastRequest, "text2" | "visibilityTime">>;

/** Where the send screens show all their notices: above their buttons. */
export const showToast = (type: ToastRequest["type"], text1: string, more?: More): void =>
  toast.show({
    type,
    text1,
    position: "bottom",
    bottomOffset: DEFAULT_TAB_SAFE_TOAST_OFFSET_ANDROID,
    ...more,
  });

/** It stays until the user puts it away or leaves the screen. */
export const STICKY = { visibilityTime: Infinity };
