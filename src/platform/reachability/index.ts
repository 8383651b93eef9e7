import NetInfo from "@react-native-community/netinfo";
import type { Reachability } from "./types";

// The monitor answers by events alone: one subscription, for the life of the app, keeps the newest word.
let connected: boolean | undefined;
NetInfo.addEventListener((state) => (connected = state.isConnected ?? undefined));

export const reachability = {
  isConnected: () => connected,
  onChange: (listener) =>
    NetInfo.addEventListener((state) => listener(state.isConnected ?? undefined)),
} satisfies Reachability;
