import { DEFAULT_TAB_SAFE_TOAST_OFFSET_ANDROID } from "@/base/config/constants";
import { toast, type ToastRequest } from "@/base/toast/toast";

type More = Partial<Pick<ToastRequest, "text2" | "visibilityTime">>;

/** Shows a notice above the buttons of the send screens. */
export const showToast = (type: ToastRequest["type"], text1: string, more?: More): void =>
  toast.show({
    type,
    text1,
    position: "bottom",
    bottomOffset: DEFAULT_TAB_SAFE_TOAST_OFFSET_ANDROID,
    ...more,
  });

/** Keeps the notice from disappearing on its own. */
export const STICKY = { visibilityTime: Infinity };
