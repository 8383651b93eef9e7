import { setStatusBarStyle } from "expo-status-bar";
import type { StatusBar } from "./types";

export const statusBar = {
  setStyle: (content) => setStatusBarStyle(content),
} satisfies StatusBar;
