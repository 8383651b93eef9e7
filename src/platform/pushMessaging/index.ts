/** Messages that a server sends to one device, also while the app is closed. */
export type PushMessaging = {
  /** Where to send them; missing when the push service gives this device no address. */
  deviceToken(): Promise<string | undefined>;
};

/** No build takes a push service in yet: what needs one stays off. */
export const pushMessaging = undefined as PushMessaging | undefined;
