import NetInfo from "@react-native-community/netinfo";
import type { ConnectKitPolyfills } from "./types";

export const connectKitPolyfills = {
  install: () => {
    // Without `NetInfo`, the kit assumes that the phone is always online, and isn't notified when a lost connection
    // returns.
    Object.assign(globalThis, { NetInfo });
  },
} satisfies ConnectKitPolyfills;
