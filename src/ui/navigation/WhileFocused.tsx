import { useIsFocused } from "@react-navigation/native";
import type { ReactNode } from "react";

/** For a screen's dialogs, which lie over all screens. By itself, so that the screen isn't drawn with it. */
export const WhileFocused = ({ children }: { children: ReactNode }) => useIsFocused() && children;
