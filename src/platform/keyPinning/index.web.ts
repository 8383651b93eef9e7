import type { KeyPinning } from "./types";

// Browsers don't let pages choose which keys a host may use. Declared as `KeyPinning` so that callers can pass the same
// arguments as on a phone.
export const keyPinning: KeyPinning = {
  available: false,
  start: () => Promise.reject(new Error("Key pinning is not available in a browser")),
  onFailure: () => () => undefined,
};
