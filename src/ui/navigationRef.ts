import { createNavigationContainerRef } from "@react-navigation/native";

/** Lets code outside of screens navigate. Check `isReady()` before every other use. */
export const navigationRef = createNavigationContainerRef<ReactNavigation.RootParamList>();

/** Leaves the current screen for the previous one. Returns false if there is none. */
export function goBackOneScreen(): boolean {
  if (!navigationRef.isReady() || !navigationRef.canGoBack()) return false;
  navigationRef.goBack();
  return true;
}
