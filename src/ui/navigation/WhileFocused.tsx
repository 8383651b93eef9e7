import { useIsFocused } from "@react-navigation/native";
import type { ReactNode } from "react";

/**
 * For a screen's dialogs, which are shown over all screens. It's a component of its own so that a change of focus
 * doesn't re-render the screen.
 */
export const WhileFocused = ({ children }: { children: ReactNode }) => useIsFocused() && children;
