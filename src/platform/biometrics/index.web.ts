import type { Biometrics } from "./types";

// A browser can't tell a page who sits before it, so nobody is ever recognised.
export const biometrics = {
  hasPrompt: false as boolean,
  hasHardware: async () => false,
  isEnrolled: async () => false,
  kinds: async (): Promise<number[]> => [],
  authenticate: async (_message) => false,
} satisfies Biometrics;
