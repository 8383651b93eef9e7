import { File, Paths } from "expo-file-system";
import { Asset, getPermissionsAsync, requestPermissionsAsync } from "expo-media-library";
import { shareAsync } from "expo-sharing";
import type { ExportedImage, ImageExport } from "./types";

/** Saving and sharing need a file. This one is in the cache folder, which the system clears when it needs space. */
function fileOf({ name, png }: ExportedImage): string {
  const file = new File(Paths.cache, name);
  file.create({ overwrite: true });
  file.write(png, { encoding: "base64" });
  return file.uri;
}

export const imageExport = {
  share: (picture, title) =>
    shareAsync(fileOf(picture), { mimeType: "image/png", UTI: "public.png", dialogTitle: title }),
  askToSave: async () => {
    const before = await getPermissionsAsync(true);
    const { granted, canAskAgain } = await requestPermissionsAsync(true);
    if (granted) return "granted";
    return before.canAskAgain || canAskAgain ? "denied" : "blocked";
  },
  save: async (picture) => {
    await Asset.create(fileOf(picture));
  },
} satisfies ImageExport;
