import type { KeyPinning } from "./types";

// Browsers leave pages no say in which keys a host may show.
// Typed by the contract: what the phone takes, callers may pass here too.
export const keyPinning: KeyPinning = {
  available: false,
  start: () => Promise.reject(new Error("Key pinning is not available in a browser")),
  onFailure: () => () => undefined,
};
