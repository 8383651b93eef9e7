import type { AppOrigin } from "./types";

// Pages without an origin of their own (a file, about:blank) report the string "null".
const origin = (globalThis.location as Location | undefined)?.origin;

export const appOrigin: AppOrigin = origin?.startsWith("http") ? origin : undefined;
