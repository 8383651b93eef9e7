import type { SystemSplash } from "./types";

// The page itself shows the launch screen while the app's code is loading: see public/index.html.
export const systemSplash = {
  keep: () => undefined,
  hide: () => document.getElementById("splash")?.remove(),
  hasMark: true,
} satisfies SystemSplash;
