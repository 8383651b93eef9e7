import { hide, preventAutoHideAsync } from "expo-splash-screen";
import type { SystemSplash } from "./types";

export const systemSplash = {
  // If this fails, the launch screen just disappears a little early.
  keep: () => void preventAutoHideAsync().catch(() => undefined),
  hide,
  hasMark: false,
} satisfies SystemSplash;
