import type { Uncached } from "./types";

// On phones, the request's "Cache-Control: no-store" is enough. With the `cache` option, React Native's fetch would add
// a parameter to the URL.
export const uncached = {} satisfies Uncached;
