/** Saved when the task is registered, and returned by `options`, so a task can store values here for its next run. */
export type BackgroundTaskOptions = {
  /** In minutes. The system decides when a task actually runs, which may be later. */
  minimumInterval: number;
  [mark: string]: string | number;
};

/** Work that the system lets the app do while it's in the background. */
export type BackgroundTasks = {
  /**
   * Defines what a task does. Call this while the app's code loads, since the system may start the app just for the
   * task, without any screen. If `body` rejects, the task counts as failed.
   */
  define(name: string, body: () => Promise<void>): void;
  isAvailable(): Promise<boolean>;
  register(name: string, options: BackgroundTaskOptions): Promise<void>;
  unregister(name: string): Promise<void>;
  isRegistered(name: string): Promise<boolean>;
  /** Undefined if the task isn't registered. */
  options(name: string): Promise<Partial<BackgroundTaskOptions> | undefined>;
};
