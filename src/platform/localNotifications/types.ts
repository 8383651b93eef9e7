export type NotificationChannel = {
  id: string;
  /** The user sees this name in the system's settings. */
  name: string;
  /** No sound or vibration. */
  isSilent: boolean;
  /** Hides the notification's content on the lock screen. */
  isPrivate?: boolean;
};

/** Passed to the `onTap` listeners when the user taps the notification. */
type NotificationData = Record<string, string | number>;

type LocalNotification = {
  /** A notification replaces an earlier one with the same ID. */
  id: string;
  title?: string;
  body: string;
  data: NotificationData;
  channel: NotificationChannel;
};

type NotificationPermission = {
  /** Whether this device supports notifications. */
  available: boolean;
  granted: boolean;
  /** Whether the system would still ask the user. */
  canAskAgain: boolean;
};

/** Notifications that the app shows by itself, without a server. */
export type LocalNotifications = {
  /** Whether the user has allowed notifications. Doesn't ask them: see `ask`. */
  isAllowed(): Promise<boolean>;
  permission(): Promise<NotificationPermission>;
  /** Asks the user for permission. Some systems need a channel for that. */
  ask(channel: NotificationChannel): Promise<void>;
  show(notification: LocalNotification): Promise<void>;
  dismiss(id: string): Promise<void>;
  /** The notifications that the user can still see. */
  shown(): Promise<{ id: string; data: Record<string, unknown> }[]>;
  /** Reports taps on notifications, including one that started the app. Returns a function that stops listening. */
  onTap(listener: (data: Record<string, unknown>) => void): () => void;
};
