import type { Biometrics } from "./types";

// A browser can't tell a page who sits before it, so nobody is ever recognised.
export const biometrics = {
  hasPrompt: false as boolean,
  hasHardware: async (): Promise<boolean> => false,
  isEnrolled: async (): Promise<boolean> => false,
  kinds: async (): Promise<number[]> => [],
  authenticate: async (_message): Promise<boolean> => false,
} satisfies Biometrics;
