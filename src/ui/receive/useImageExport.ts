import { useRef } from "react";
import type Svg from "react-native-svg";
import { DEFAULT_TAB_SAFE_TOAST_OFFSET_ANDROID } from "@/base/config/constants";
import { toast } from "@/base/toast/toast";
import { useTranslation } from "@/i18n/useTranslation";
import { imageExport } from "@/platform/imageExport";
import { useOpenSettingModal } from "../confirm/useOpenSettingModal";
import { pngOf } from "../qr/pngOf";
import { pictureSize, type PictureTexts } from "./ReceivePicture";

/** Keeps the image sharp on high-resolution screens. */
const SCALE = 3;

/** Lets the user share or save the image of an address. */
export function useImageExport(name: string, shareTitle: string, texts: PictureTexts = {}) {
  const { t } = useTranslation("common");
  const openSettingsPrompt = useOpenSettingModal();
  const drawing = useRef<Svg>(null);

  const exportPng = async () => {
    const { width, height } = pictureSize(texts);
    const size = { width: width * SCALE, height: height * SCALE };
    return { name: `${name}.png`, png: await pngOf(drawing.current, size) };
  };

  const share = async () => {
    try {
      await imageExport.share(await exportPng(), shareTitle);
    } catch {
      // Usually the user changed their mind, which browsers report as a failure.
    }
  };

  const save = async () => {
    const permission = await imageExport.askToSave();
    if (permission === "granted") {
      try {
        await imageExport.save(await exportPng());
      } catch (error) {
        console.error("error, save", error);
        return;
      }
      toast.show({
        type: "copy",
        text1: t("downloadSuccessfully"),
        position: "bottom",
        bottomOffset: DEFAULT_TAB_SAFE_TOAST_OFFSET_ANDROID,
      });
    } else if (permission === "blocked") {
      await openSettingsPrompt("PHOTO");
    }
  };
  return { drawing, share, save };
}
