import { useSyncExternalStore } from "react";
import { isBrowserPresented, onBrowserPresented } from "./openBrowserGated";

/** Whether an in-app browser page covers the app, or did a moment ago. */
export const useInAppBrowserPresented = (): boolean =>
  useSyncExternalStore(onBrowserPresented, isBrowserPresented);
