import { downloadFile } from "../browser/downloadFile";
import type { TextExport } from "./types";

export const textExport = {
  save: async (name, text) => {
    // If this were plain text, browsers could add an extension to the file's name.
    downloadFile(name, new Blob([text], { type: "application/octet-stream" }));
    return true;
  },
} satisfies TextExport;
