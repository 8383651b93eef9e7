export type PushMessage = { type: string | undefined; title?: string; body?: string };

/** Messages that a server sends to this device, even while the app is closed. */
export type PushMessaging = {
  /** The address that servers send messages to; undefined if the push service doesn't assign one. */
  deviceToken(): Promise<string | undefined>;
  /** Reports a new device token. Like the next two, this returns a function that stops listening. */
  onToken(listener: (token: string) => void): () => void;
  /** Reports messages that arrive while the app is in the foreground. */
  onMessage(listener: (message: PushMessage) => void): () => void;
  /** Reports a message when tapping it started the app or brought it to the foreground. */
  onOpened(listener: (message: PushMessage) => void): () => void;
};
