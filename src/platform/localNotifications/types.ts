export type NotificationChannel = {
  id: string;
  /** As the user finds it in the system's settings. */
  name: string;
  /** Comes without sound and vibration. */
  isSilent: boolean;
  /** A locked screen doesn't show what it says. */
  isPrivate?: boolean;
};

/** Comes back with a press on the notification. */
type NotificationData = Record<string, string | number>;

type LocalNotification = {
  /** A notification replaces an earlier one of the same id. */
  id: string;
  title?: string;
  body: string;
  data: NotificationData;
  channel: NotificationChannel;
};

type NotificationPermission = {
  /** This device can notify at all. */
  available: boolean;
  granted: boolean;
  /** The system would still ask the user. */
  canAskAgain: boolean;
};

/** What the app tells the user through the system, without any server. */
export type LocalNotifications = {
  /** Whether the user lets the app notify him; asking him is up to whoever needs it. */
  isAllowed(): Promise<boolean>;
  permission(): Promise<NotificationPermission>;
  /** Asks the user. Some systems want to know for which kind. */
  ask(channel: NotificationChannel): Promise<void>;
  show(notification: LocalNotification): Promise<void>;
  dismiss(id: string): Promise<void>;
  /** Those that the user can still see. */
  shown(): Promise<{ id: string; data: Record<string, unknown> }[]>;
  /** Told of each press on one, also of that which started the app. Gives back the function that stops listening. */
  onTap(listener: (data: Record<string, unknown>) => void): () => void;
};
