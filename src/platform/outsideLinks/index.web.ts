import { isWebAddress, openWindow } from "../browser/openWindow";
import type { OutsideLinks } from "./types";

export const outsideLinks = {
  open: async (url) => {
    if (!openWindow(url)) throw new Error("The browser blocked the new window");
  },
  canOpen: async (url) => isWebAddress(url),
} satisfies OutsideLinks;
