export type PushMessage = { type: string | undefined; title?: string; body?: string };

/** Messages that a server sends to one device, also while the app is closed. */
export type PushMessaging = {
  /** Where to send them; missing when the push service gives this device no address. */
  deviceToken(): Promise<string | undefined>;
  /** The address has changed. All three give back the function that stops listening. */
  onToken(listener: (token: string) => void): () => void;
  /** One has come while the app is in front: the system doesn't show it. */
  onMessage(listener: (message: PushMessage) => void): () => void;
  /** A press on one has brought the app to the front or started it. */
  onOpened(listener: (message: PushMessage) => void): () => void;
};
