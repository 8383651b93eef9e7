import type Svg from "react-native-svg";

/**
 * Exports a drawing as a PNG in base64, with `size` in pixels. Phones only do so once the drawing has been rendered.
 */
export const pngOf = (
  drawing: Svg | null,
  size: { width: number; height: number },
): Promise<string> =>
  new Promise((resolve, reject) => {
    if (drawing) drawing.toDataURL(resolve, size);
    else reject(new Error("The drawing hasn't been rendered yet"));
  });
