import type { TextKey } from "@/i18n/keys";
import { useTranslation } from "@/i18n/useTranslation";
import { systemSettings } from "@/platform/systemSettings";
import { useConfirm } from "./useConfirm";

type DeniedPermission = "CAMERA" | "FACEID" | "PHOTO" | "ALBUM";

/** "PHOTO" is for saving to the photo library, "ALBUM" for reading from it. */
const CONTENT_MODAL_SETTING: Record<
  DeniedPermission,
  { title: TextKey; content: TextKey; way: TextKey }
> = {
  CAMERA: {
    title: "common:cameraAndStoragePermissionRequired",
    content: "common:weNeedAccessToYourDevice",
    way: "common:settings",
  },
  FACEID: {
    title: "common:faceIdHasBeenDisabled",
    content: "common:youCanAnableBiometricIDInSettingsLater",
    way: "common:settings",
  },
  PHOTO: {
    title: "common:photosAccessNeeded",
    content: "common:enablePhotosAccess",
    way: "common:settings",
  },
  ALBUM: {
    title: "wallet:sendChooseAddressBook.photoLibraryPermissionDenied",
    content: "wallet:sendChooseAddressBook.photoLibraryPermissionDeniedDesc",
    way: "common:openSettings",
  },
};

/** Tells the user that a permission was permanently denied, and offers to open the system settings if the app can. */
export function useOpenSettingModal() {
  const { t } = useTranslation();
  const confirm = useConfirm();
  return async (permission: DeniedPermission): Promise<void> => {
    const { title, content, way } = CONTENT_MODAL_SETTING[permission];
    const notice = { title: t(title), message: t(content) };
    if (!systemSettings.canOpen) await confirm({ ...notice, confirmText: t("common:ok") });
    else if (await confirm({ ...notice, cancelText: t("common:cancel"), confirmText: t(way) })) {
      await systemSettings.open();
    }
  };
}
