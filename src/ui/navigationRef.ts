import { createNavigationContainerRef } from "@react-navigation/native";
import type { AppRoutes } from "@/app/navigation/routes";

/** The way to a screen for code that is none itself. Ask `isReady()` before every other use. */
export const navigationRef = createNavigationContainerRef<AppRoutes>();

/** Leaves the screen in view for the one before; false when there is none. */
export function goBackOneScreen(): boolean {
  if (!navigationRef.isReady() || !navigationRef.canGoBack()) return false;
  navigationRef.goBack();
  return true;
}
