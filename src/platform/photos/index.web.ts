import type { Photos } from "./types";

/** A file input, which on phones opens the camera when it is told so. */
function askForFile(isCamera: boolean): Promise<File | undefined> {
  return new Promise((resolve) => {
    const input = document.createElement("input");
    input.type = "file";
    input.accept = "image/*";
    if (isCamera) input.setAttribute("capture", "environment");
    input.style.display = "none";
    const end = (file?: File) => {
      input.remove();
      resolve(file);
    };
    input.addEventListener("change", () => end(input.files?.[0]));
    input.addEventListener("cancel", () => end());
    // Some browsers open nothing for an input outside the page.
    document.body.append(input);
    input.click();
  });
}

const readPicture = (uri: string): Promise<HTMLImageElement> =>
  new Promise((resolve, reject) => {
    const image = new Image();
    image.addEventListener("load", () => resolve(image));
    image.addEventListener("error", () => reject(new Error("This is no picture")));
    image.src = uri;
  });

export const photos = {
  // The browser itself asks where it has to.
  ask: async () => "granted" as const,
  pick: async (source) => {
    const file = await askForFile(source === "camera");
    return file && URL.createObjectURL(file);
  },
  toPng: async (picked, side) => {
    const image = await readPicture(picked);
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
    if (!png) throw new Error("The picture can't be encoded");
    const { width, height } = canvas;
    return { uri: URL.createObjectURL(png), width, height, bytes: png.size };
  },
  attach: async (form, name, file) => {
    const content = await (await fetch(file.uri)).blob();
    form.append(name, new File([content], file.name, { type: file.type }) as never);
  },
} satisfies Photos as Photos;
