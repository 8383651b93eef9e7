import type { ScreenGuard } from "./types";

// No page can keep itself out of a screenshot.
export const screenGuard = { setSecure: async (_isSecure) => undefined } satisfies ScreenGuard;
