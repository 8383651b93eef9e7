import { createContext, use } from "react";

/** False while the app is locked or another screen covers this one. */
export const SecretsShown = createContext(true);

/**
 * Returns the secret while its screen is visible, otherwise undefined. Text in the page can be read even if something
 * covers it, so render only this value, never the secret itself.
 */
export const useShownSecret = <T>(secret: T): T | undefined =>
  use(SecretsShown) ? secret : undefined;
