import { useIsFocused } from "@react-navigation/native";
import type { ReactNode } from "react";

/**
 * For a screen's dialogs, which would otherwise stay visible over other screens. It's a separate component so that a
 * change of focus doesn't rerender the screen.
 */
export const WhileFocused = ({ children }: { children: ReactNode }) => useIsFocused() && children;
