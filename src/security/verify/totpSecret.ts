import { secureStore } from "@/platform/secureStore";

const KEY = "twoFactor.totpSecret";

/** What this device shares with the user's authenticator app; nothing before the set-up. */
export const readTotpSecret = (): Promise<string | null> => secureStore.getItem(KEY);
export const saveTotpSecret = (secret: string): Promise<void> => secureStore.setItem(KEY, secret);
export const removeTotpSecret = (): Promise<void> => secureStore.removeItem(KEY);
