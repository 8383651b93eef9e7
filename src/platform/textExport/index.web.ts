import type { TextExport } from "./types";

export const textExport = {
  save: async (name, text) => {
    const address = URL.createObjectURL(new Blob([text], { type: "text/plain" }));
    const link = document.createElement("a");
    link.href = address;
    link.download = name;
    link.click();
    // The browser reads it after the click has been dealt with.
    setTimeout(() => URL.revokeObjectURL(address), 60_000);
    return true;
  },
} satisfies TextExport;
