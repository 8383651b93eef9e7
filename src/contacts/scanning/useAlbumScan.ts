import { useRef, useState } from "react";
import { toast } from "@/base/toast/toast";
import { useTranslation } from "@/i18n/useTranslation";
import { useOpenSettingModal } from "@/ui/confirm/useOpenSettingModal";
import { pickAndScanQR } from "./pickAndScanQR";

type Options = {
  onScanned: (text: string) => unknown;
  /** Where a notice doesn't cover the way to another picture. */
  noticeOffset: number;
};

/** The code in a picture of the user's; says so when there is none to read. */
export function useAlbumScan({ onScanned, noticeOffset }: Options) {
  const { t } = useTranslation("wallet");
  const leadToSettings = useOpenSettingModal();
  const [isPicking, setIsPicking] = useState(false);
  const isBusy = useRef(false);

  const refuse = (text1: string) =>
    toast.show({
      type: "error",
      position: "bottom",
      bottomOffset: noticeOffset,
      text1,
      text2: t("sendChooseAddressBook.pleaseTryAnotherCode"),
    });

  const pick = async () => {
    const result = await pickAndScanQR();
    switch (result.kind) {
      case "success":
        return onScanned(result.data);
      case "noBarcode":
        return refuse(t("sendChooseAddressBook.noQRCodeInImage"));
      case "error":
        return refuse(t("sendChooseAddressBook.thisQRCodeIsInvalid"));
      case "permissionDenied":
        return leadToSettings("ALBUM");
      case "cancelled":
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
