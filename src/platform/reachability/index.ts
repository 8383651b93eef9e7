import NetInfo from "@react-native-community/netinfo";
import type { Reachability } from "./types";

// NetInfo can't return the state synchronously. One subscription, for as long as the app runs, keeps the latest state
// for `isConnected`.
let connected: boolean | undefined;
NetInfo.addEventListener((state) => (connected = state.isConnected ?? undefined));

export const reachability = {
  isConnected: () => connected,
  onChange: (listener) =>
    NetInfo.addEventListener((state) => listener(state.isConnected ?? undefined)),
} satisfies Reachability;
