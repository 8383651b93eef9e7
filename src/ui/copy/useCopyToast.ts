import { useCallback } from "react";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { toast } from "@/base/toast/toast";
import { useTranslation } from "@/i18n/useTranslation";
import { hasSystemCopyNotice } from "./hasSystemCopyNotice";
import { copyOrNotify } from "./useCopied";

type Options = {
  /** For keys, recovery phrases, and the like: keeps the text out of the system's previews. */
  sensitive?: boolean;
  message?: string;
  /** Distance of the toast from the bottom edge of the screen. */
  bottomOffset?: number;
};

/** Returns a function that copies text and confirms it with a toast, unless the system shows its own notice. */
export function useCopyToast() {
  const { t } = useTranslation("common");
  const { bottom } = useSafeAreaInsets();
  return useCallback(
    async (text: string, { sensitive, message, bottomOffset = bottom + 12 }: Options = {}) => {
      if (!(await copyOrNotify(text, sensitive)) || hasSystemCopyNotice) return;
      const text1 = message ?? t("copiedSuccessfully");
      toast.show({ type: "copy", position: "bottom", text1, bottomOffset });
    },
    [t, bottom],
  );
}
