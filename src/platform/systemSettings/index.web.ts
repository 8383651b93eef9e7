import type { SystemSettings } from "./types";

export const systemSettings = {
  canOpen: false as boolean,
  open: async () => undefined,
} satisfies SystemSettings;
