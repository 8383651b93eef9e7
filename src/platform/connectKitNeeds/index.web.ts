import type { ConnectKitNeeds } from "./types";

export const connectKitNeeds = { install: () => undefined } satisfies ConnectKitNeeds;
