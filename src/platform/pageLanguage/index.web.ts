import type { PageLanguage } from "./types";

export const pageLanguage = {
  set: (code) => {
    if (typeof document !== "undefined") document.documentElement.lang = code;
  },
} satisfies PageLanguage;
