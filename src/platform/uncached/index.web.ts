import type { Uncached } from "./types";

export const uncached = { cache: "no-store" } satisfies Uncached;
