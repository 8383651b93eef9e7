import { getRandomValues } from "expo-crypto";
import type { SecureRandom } from "./types";

// The phone's JavaScript engine has no `crypto` of its own.
export const secureRandom = {
  install: () => {
    const present = globalThis.crypto as Crypto | undefined;
    if (present?.getRandomValues) return;
    Object.defineProperty(globalThis, "crypto", {
      configurable: true,
      value: Object.assign(Object.create(present ?? null) as object, { getRandomValues }),
    });
  },
} satisfies SecureRandom;
