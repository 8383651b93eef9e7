import { hide, preventAutoHideAsync } from "expo-splash-screen";
import type { SystemSplash } from "./types";

export const systemSplash = {
  // Rejects if the launch screen is already gone, which does no harm.
  keep: () => void preventAutoHideAsync().catch(() => undefined),
  hide,
  hasMark: false,
} satisfies SystemSplash;
