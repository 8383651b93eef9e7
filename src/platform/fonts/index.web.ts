import { Asset } from "expo-asset";
import type { Fonts } from "./types";

const faceOf = ([family, file]: [string, number]) =>
  new FontFace(family, `url("${Asset.fromModule(file).uri}")`);

// `FontFace` reports a missing file immediately, while expo-font takes 12 seconds to notice.
export const fonts = {
  load: async (files) => {
    const faces = Object.entries(files).map(faceOf);
    // Add all of them before loading: each one added later makes the browser lay out the whole page again.
    for (const face of faces) document.fonts.add(face);
    await Promise.all(faces.map((face) => face.load()));
  },
} satisfies Fonts;
