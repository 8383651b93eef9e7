import type { KeyPinning } from "./types";

// Browsers leave pages no say in which keys a host may show.
export const keyPinning = {
  available: false,
  start: () => Promise.reject(new Error("Key pinning is not available in a browser")),
  onFailure: () => () => undefined,
} satisfies KeyPinning;
