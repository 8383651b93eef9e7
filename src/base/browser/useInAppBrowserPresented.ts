import { useSyncExternalStore } from "react";
import { isBrowserPresented, onBrowserPresented } from "./openBrowserGated";

/** Whether a page of the in-app browser lies over the app, or did so a moment ago. */
export const useInAppBrowserPresented = (): boolean =>
  useSyncExternalStore(onBrowserPresented, isBrowserPresented);
