import type { SingleInstance } from "./types";

// Android runs only one process of an app.
export const singleInstance = {
  claim: async () => true,
  onReleased: (_listener) => () => undefined,
} satisfies SingleInstance;
