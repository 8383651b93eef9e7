import { AppState as ReactNativeAppState, type AppStateStatus } from "react-native";
import type { AppState, AppStateName } from "./types";

// "unknown" stands for the moment before the first report, when the app is just coming up.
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
