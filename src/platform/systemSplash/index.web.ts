import type { SystemSplash } from "./types";

// Browsers show no launch screen over a page.
export const systemSplash = {
  keep: () => undefined,
  hide: () => undefined,
} satisfies SystemSplash;
