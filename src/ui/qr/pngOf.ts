import type Svg from "react-native-svg";

/** A drawing as PNG in base64, `size` in pixels. A device hands it over only once it has drawn it. */
export const pngOf = (
  drawing: Svg | null,
  size: { width: number; height: number },
): Promise<string> =>
  new Promise((resolve, reject) => {
    if (drawing) drawing.toDataURL(resolve, size);
    else reject(new Error("There is no picture yet."));
  });
