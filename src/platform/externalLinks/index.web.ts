import { isWebUrl, openWindow } from "../browser/openWindow";
import type { ExternalLinks } from "./types";

export const externalLinks = {
  open: async (url) => {
    if (!openWindow(url)) throw new Error("The browser blocked the new window");
  },
  canOpen: async (url) => isWebUrl(url),
} satisfies ExternalLinks;
