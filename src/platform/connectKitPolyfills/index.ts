import NetInfo from "@react-native-community/netinfo";
import type { ConnectKitPolyfills } from "./types";

export const connectKitPolyfills = {
  install: () => {
    // Without it the kit takes every phone for connected, and never notices that a connection has come back.
    Object.assign(globalThis, { NetInfo });
  },
} satisfies ConnectKitPolyfills;
