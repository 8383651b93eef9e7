import { secureStore } from "@/platform/secureStore";

const KEY = "twoFactor.totpSecret";

/** The secret shared with the user's authenticator app, or null if none is set up. */
export const readTotpSecret = (): Promise<string | null> => secureStore.getItem(KEY);
export const saveTotpSecret = (secret: string): Promise<void> => secureStore.setItem(KEY, secret);
export const removeTotpSecret = (): Promise<void> => secureStore.removeItem(KEY);
