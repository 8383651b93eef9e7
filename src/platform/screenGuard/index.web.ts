import type { ScreenGuard } from "./types";

// Web pages can't prevent screenshots.
export const screenGuard = { setSecure: async (_isSecure) => undefined } satisfies ScreenGuard;
