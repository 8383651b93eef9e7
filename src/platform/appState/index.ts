import { AppState as ReactNativeAppState, type AppStateStatus } from "react-native";
import type { AppState, AppStateName } from "./types";

// iOS reports "unknown" while the app is starting, before the first real state. That counts as active.
const named = (state: AppStateStatus): AppStateName =>
  state === "background" || state === "inactive" ? state : "active";

export const appState = {
  current: () => named(ReactNativeAppState.currentState),
  onChange: (listener) => {
    const subscription = ReactNativeAppState.addEventListener("change", (state) =>
      listener(named(state)),
    );
    return () => subscription.remove();
  },
} satisfies AppState;
