import { Directory } from "expo-file-system";
import type { TextExport } from "./types";

async function newFile(name: string) {
  try {
    const folder = await Directory.pickDirectoryAsync();
    return folder.createFile(name, "text/plain");
  } catch {
    return undefined;
  }
}

export const textExport = {
  save: async (name, text) => {
    const file = await newFile(name);
    file?.write(text);
    return file !== undefined;
  },
} satisfies TextExport;
