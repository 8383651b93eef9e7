import { Asset } from "expo-asset";
import type { Fonts } from "./types";

async function loadFace(family: string, file: number): Promise<void> {
  const face = new FontFace(family, `url("${Asset.fromModule(file).uri}")`);
  document.fonts.add(await face.load());
}

// The browser's own interface tells at once that a file is missing; expo-font's watcher takes 12 s to.
export const fonts = {
  load: async (files) => {
    await Promise.all(Object.entries(files).map(([family, file]) => loadFace(family, file)));
  },
} satisfies Fonts;
