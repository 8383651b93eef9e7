/** Kept as it was registered, and handed back on request: whoever runs a task may leave marks here for its next run. */
export type BackgroundTaskOptions = {
  /** In minutes. The system decides when a task really runs, and may let more time pass. */
  minimumInterval: number;
  [mark: string]: string | number;
};

/** Work that the system lets the app do while nobody looks at it. */
export type BackgroundTasks = {
  /**
   * Says what a task does. To be called while the app's code loads: the system may start the app for the task alone,
   * without any screen. A body that rejects counts as failed.
   */
  define(name: string, body: () => Promise<void>): void;
  isAvailable(): Promise<boolean>;
  register(name: string, options: BackgroundTaskOptions): Promise<void>;
  unregister(name: string): Promise<void>;
  isRegistered(name: string): Promise<boolean>;
  /** Missing for a task that is not registered. */
  options(name: string): Promise<Partial<BackgroundTaskOptions> | undefined>;
};
