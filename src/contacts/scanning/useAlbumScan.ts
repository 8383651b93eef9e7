import { useRef, useState } from "react";
import { useUnmountedRef } from "@/base/async/useUnmountedRef";
import { toast } from "@/base/toast/toast";
import { useTranslation } from "@/i18n/useTranslation";
import { useOpenSettingModal } from "@/ui/confirm/useOpenSettingModal";
import { pickAndScanQR } from "./pickAndScanQR";

type Options = {
  onScanned: (text: string) => unknown;
  /** Where a notice doesn't cover the way to another picture. */
  noticeOffset: number;
  /** In place of the usual words for a picture that can't be read. */
  unreadable?: string;
};

/** The code in a picture of the user's; says so when there is none to read. */
export function useAlbumScan({ onScanned, noticeOffset, unreadable }: Options) {
  const { t } = useTranslation("wallet");
  const openSettingsPrompt = useOpenSettingModal();
  const [isPicking, setIsPicking] = useState(false);
  const isBusy = useRef(false);
  const unmountedRef = useUnmountedRef();

  const showError = (text1: string, text2?: string) =>
    toast.show({
      type: "error",
      position: "bottom",
      bottomOffset: noticeOffset,
      text1,
      text2,
    });

  const pick = async () => {
    const result = await pickAndScanQR();
    // Whoever has closed the scanner meanwhile wants none of it.
    if (unmountedRef.current) return undefined;
    const tryAnother = t("sendChooseAddressBook.pleaseTryAnotherCode");
    switch (result.kind) {
      case "success":
        return onScanned(result.data);
      case "noBarcode":
        return showError(t("sendChooseAddressBook.noQRCodeInImage"), tryAnother);
      case "error":
        return unreadable === undefined
          ? showError(t("sendChooseAddressBook.thisQRCodeIsInvalid"), tryAnother)
          : showError(unreadable);
      case "permissionDenied":
        return openSettingsPrompt("ALBUM");
      case "cancelled":
        return undefined;
    }
  };

  const pickFromAlbum = async () => {
    if (isBusy.current) return;
    isBusy.current = true;
    setIsPicking(true);
    await pick().finally(() => {
      isBusy.current = false;
      setIsPicking(false);
    });
  };
  return { isPicking, pickFromAlbum };
}
