import { createContext, use } from "react";

/** False while the app is locked or another screen covers this one. */
export const SecretsShown = createContext(true);

/**
 * Returns the secret while its screen is visible, otherwise undefined: text in the page can be read there even if
 * something covers it. Use the result only for rendering. The screen keeps the secret itself.
 */
export const useShownSecret = <T>(secret: T): T | undefined =>
  use(SecretsShown) ? secret : undefined;
