import type { PageLanguage } from "./types";

// On a phone the system's own language decides.
export const pageLanguage: PageLanguage = { set: () => undefined };
