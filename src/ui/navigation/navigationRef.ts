import { createNavigationContainerRef } from "@react-navigation/native";
import type { AppRoutes } from "./routes";

/** The way to a screen for code that is none itself. Ask `isReady()` before every other use. */
export const navigationRef = createNavigationContainerRef<AppRoutes>();
