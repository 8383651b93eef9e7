import type { PushMessaging } from "./types";

/** A page gets none; what needs them stays off. */
export const pushMessaging = undefined as PushMessaging | undefined;
