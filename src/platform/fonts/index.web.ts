import { Asset } from "expo-asset";
import type { Fonts } from "./types";

const faceOf = ([family, file]: [string, number]) =>
  new FontFace(family, `url("${Asset.fromModule(file).uri}")`);

// The browser's own interface tells at once that a file is missing; expo-font's watcher takes 12 s to.
export const fonts = {
  load: async (files) => {
    const faces = Object.entries(files).map(faceOf);
    // Before they load: each one that is added later makes the browser lay out the whole page anew.
    for (const face of faces) document.fonts.add(face);
    await Promise.all(faces.map((face) => face.load()));
  },
} satisfies Fonts;
