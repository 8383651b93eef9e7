import type { PowerState } from "./types";

export const powerState = { isSaving: async () => false } satisfies PowerState;
