import type { PushMessaging } from "./types";

/** The wallet gets no push messages in the browser, so features that need them stay off. */
export const pushMessaging = undefined as PushMessaging | undefined;
