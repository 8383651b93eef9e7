import type { Biometrics } from "./types";

// The wallet has no biometric check in the browser, so no one is ever recognized.
export const biometrics = {
  hasPrompt: false as boolean,
  hasHardware: async (): Promise<boolean> => false,
  isEnrolled: async (): Promise<boolean> => false,
  kinds: async (): Promise<number[]> => [],
  authenticate: async (_message): Promise<boolean> => false,
} satisfies Biometrics;
