import { isLowPowerModeEnabledAsync } from "expo-battery";
import type { PowerState } from "./types";

export const powerState = {
  isSaving: () => isLowPowerModeEnabledAsync().catch(() => false),
} satisfies PowerState;
