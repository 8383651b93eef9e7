/*
 * Pins keys through a native library, whose availability is checked once, when this module loads.
 */
import {
  addSslPinningErrorListener,
  initializeSslPinning,
  isSslPinningAvailable,
} from "react-native-ssl-public-key-pinning";
import type { KeyPinning } from "./types";

const available = isSslPinningAvailable();

export const keyPinning = {
  available,
  // Because of `async`, even an error thrown synchronously reaches the caller as a rejection.
  start: async (pins) => initializeSslPinning(pins),
  onFailure: (listener) => {
    if (!available) return () => undefined;
    const subscription = addSslPinningErrorListener(() => listener());
    return () => subscription.remove();
  },
} satisfies KeyPinning;
