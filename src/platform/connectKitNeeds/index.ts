import NetInfo from "@react-native-community/netinfo";
import type { ConnectKitNeeds } from "./types";

export const connectKitNeeds = {
  install: () => {
    // Without it the kit takes every phone for connected, and never notices that a connection has come back.
    Object.assign(globalThis, { NetInfo });
  },
} satisfies ConnectKitNeeds;
