/** A message on top of everything, with one button. If there are several, they're shown one after another. */
export type SystemAlert = {
  show(alert: { title?: string; message: string; onClose?: () => void }): void;
};
