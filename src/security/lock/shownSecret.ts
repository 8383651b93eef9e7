import { createContext, use } from "react";

/** False under the lock and under another screen. */
export const SecretsShown = createContext(true);

/**
 * The secret while its screen is in view, else nothing: what stands in the document can be read there, whatever
 * covers it. For the moment of drawing only; the screen keeps the secret itself.
 */
export const useShownSecret = <T>(secret: T): T | undefined =>
  use(SecretsShown) ? secret : undefined;
