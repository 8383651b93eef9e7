import { isWebAddress, openWindow } from "../browser/openWindow";
import type { OutsideLinks } from "./types";

export const outsideLinks = {
  open: async (url) => {
    openWindow(url);
  },
  canOpen: async (url) => isWebAddress(url),
} satisfies OutsideLinks;
