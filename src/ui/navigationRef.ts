import { createNavigationContainerRef } from "@react-navigation/native";

/** The way to a screen for code that is none itself. Ask `isReady()` before every other use. */
export const navigationRef = createNavigationContainerRef<ReactNavigation.RootParamList>();

/** Leaves the screen in view for the one before; false when there is none. */
export function goBackOneScreen(): boolean {
  if (!navigationRef.isReady() || !navigationRef.canGoBack()) return false;
  navigationRef.goBack();
  return true;
}
