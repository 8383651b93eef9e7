import type { SecureRandom } from "./types";

export const secureRandom = { install: () => undefined } satisfies SecureRandom;
