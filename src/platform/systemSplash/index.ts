import { hide, preventAutoHideAsync } from "expo-splash-screen";
import type { SystemSplash } from "./types";

export const systemSplash = {
  // It rejects when the screen has gone already, which harms nobody.
  keep: () => void preventAutoHideAsync().catch(() => undefined),
  hide,
  hasMark: false,
} satisfies SystemSplash;
