import { useEffect } from "react";
import { appState } from "@/platform/appState";
import type { AppStateName } from "@/platform/appState/types";

/** Calls the listener on every change while the caller is mounted. */
export function useAppState(listener: (state: AppStateName) => void): void {
  useEffect(() => appState.onChange(listener), [listener]);
}
