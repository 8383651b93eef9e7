import { downloadFile } from "../browser/downloadFile";
import type { TextExport } from "./types";

export const textExport = {
  save: async (name, text) => {
    // As plain text it would get an ending that nobody has asked for.
    downloadFile(name, new Blob([text], { type: "application/octet-stream" }));
    return true;
  },
} satisfies TextExport;
