import { pickImageFile } from "../browser/pickImageFile";
import type { Photos } from "./types";

const loadImage = (uri: string): Promise<HTMLImageElement> =>
  new Promise((resolve, reject) => {
    const image = new Image();
    image.addEventListener("load", () => resolve(image));
    image.addEventListener("error", () =>
      reject(new Error("The file isn't an image that this browser can show")),
    );
    image.src = uri;
  });

export const photos = {
  // Browsers ask for permission themselves if it's needed.
  ask: async () => "granted" as const,
  pick: async (source) => {
    const file = await pickImageFile({ isCamera: source === "camera" });
    return file && URL.createObjectURL(file);
  },
  sizeOf: async (picked) => {
    const { naturalWidth, naturalHeight } = await loadImage(picked);
    return { width: naturalWidth, height: naturalHeight };
  },
  toPng: async (picked, side) => {
    const image = await loadImage(picked);
    const { naturalWidth, naturalHeight } = image;
    const scale = !side
      ? 1
      : "width" in side
        ? side.width / naturalWidth
        : side.height / naturalHeight;
    const canvas = document.createElement("canvas");
    canvas.width = Math.round(naturalWidth * scale);
    canvas.height = Math.round(naturalHeight * scale);
    canvas.getContext("2d")!.drawImage(image, 0, 0, canvas.width, canvas.height);
    const png = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, "image/png"));
    if (!png) throw new Error("The image couldn't be converted to PNG");
    return { uri: URL.createObjectURL(png), bytes: png.size };
  },
  attach: async (form, name, file) => {
    const content = await (await fetch(file.uri)).blob();
    form.append(name, new File([content], file.name, { type: file.type }) as never);
  },
} satisfies Photos as Photos;
