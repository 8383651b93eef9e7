import {
  authenticateAsync,
  hasHardwareAsync,
  isEnrolledAsync,
  supportedAuthenticationTypesAsync,
} from "expo-local-authentication";
import type { Biometrics } from "./types";

export const biometrics = {
  hasPrompt: true,
  hasHardware: hasHardwareAsync,
  isEnrolled: isEnrolledAsync,
  kinds: async (): Promise<number[]> => supportedAuthenticationTypesAsync(),
  authenticate: async (promptMessage) => {
    const { success } = await authenticateAsync({ promptMessage, requireConfirmation: false });
    return success;
  },
} satisfies Biometrics;
