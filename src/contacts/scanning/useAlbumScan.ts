import { useRef, useState } from "react";
import { useUnmountedRef } from "@/base/async/useUnmountedRef";
import { toast } from "@/base/toast/toast";
import { useTranslation } from "@/i18n/useTranslation";
import { useOpenSettingModal } from "@/ui/confirm/useOpenSettingModal";
import { pickAndScanQR } from "./pickAndScanQR";

type Options = {
  onScanned: (text: string) => unknown;
  /** Keeps notices clear of the button for choosing another image. */
  noticeOffset: number;
  /** Replaces the usual message for an image that can't be read. */
  unreadable?: string;
};

/** Reads the code in one of the user's images, and shows an error if there's none. */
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
    // If the user has closed the scanner in the meantime, ignore the result.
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
