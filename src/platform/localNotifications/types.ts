export type NotificationChannel = {
  id: string;
  /** As the user finds it in the system's settings. */
  name: string;
  /** Comes without sound and vibration. */
  isSilent: boolean;
};

export type LocalNotification = {
  /** A notification replaces an earlier one of the same id. */
  id: string;
  title?: string;
  body: string;
  data: Record<string, string>;
  channel: NotificationChannel;
};

/** What the app tells the user through the system, without any server. */
export type LocalNotifications = {
  /** Whether the user lets the app notify him; asking him is up to whoever needs it. */
  isAllowed(): Promise<boolean>;
  show(notification: LocalNotification): Promise<void>;
  dismiss(id: string): Promise<void>;
};
