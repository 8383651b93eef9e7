import NetInfo from "@react-native-community/netinfo";
import type { ConnectKitPolyfills } from "./types";

export const connectKitPolyfills = {
  install: () => {
    // Without `NetInfo`, the kit assumes that every phone is online, and never notices that a connection is back.
    Object.assign(globalThis, { NetInfo });
  },
} satisfies ConnectKitPolyfills;
