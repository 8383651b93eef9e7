/** A message over everything, with one button; several wait for one another. */
export type SystemAlert = {
  show(alert: { title?: string; message: string; onClose?: () => void }): void;
};
