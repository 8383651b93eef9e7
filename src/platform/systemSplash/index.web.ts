import type { SystemSplash } from "./types";

// The page itself brings it, for as long as the app's code is on its way: see public/index.html.
export const systemSplash = {
  keep: () => undefined,
  hide: () => document.getElementById("splash")?.remove(),
  hasMark: true,
} satisfies SystemSplash;
