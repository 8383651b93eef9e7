/*
 * Turns a base64 picture into a file in memory, which is then shared or downloaded.
 */
import { downloadFile } from "../browser/downloadFile";
import type { ExportedImage, ImageExport } from "./types";

function fileOf({ name, png }: ExportedImage): File {
  // `atob` returns one character per byte, so each character code is the byte itself: "iVBO"
  // becomes 137, 80, 78.
  const bytes = Uint8Array.from(atob(png), (character) => character.charCodeAt(0));
  return new File([bytes], name, { type: "image/png" });
}

export const imageExport = {
  share: async (picture, title) => {
    const file = fileOf(picture);
    const request = { files: [file], title };
    // Browsers that lack `canShare` or refuse files get a download instead.
    if (navigator.canShare?.(request)) await navigator.share(request);
    else downloadFile(file.name, file);
  },
  askToSave: async () => "granted" as const,
  save: async (picture) => {
    const file = fileOf(picture);
    downloadFile(file.name, file);
  },
} satisfies ImageExport;
