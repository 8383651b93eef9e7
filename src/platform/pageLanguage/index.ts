import type { PageLanguage } from "./types";

// On phones, the system's own language applies.
export const pageLanguage: PageLanguage = { set: () => undefined };
