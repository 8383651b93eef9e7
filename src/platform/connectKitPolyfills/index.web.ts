import type { ConnectKitPolyfills } from "./types";

export const connectKitPolyfills = { install: () => undefined } satisfies ConnectKitPolyfills;
