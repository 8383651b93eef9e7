/**
 * A message on top of everything, with one button. In the browser, alerts are shown one after another. On Android, a
 * new one replaces the current one, which calls its `onClose`.
 */
export type SystemAlert = {
  show(alert: { title?: string; message: string; onClose?: () => void }): void;
};
