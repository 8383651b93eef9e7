import { createContext } from "react";

export type ConfirmOptions = {
  title?: string;
  message?: string;
  confirmText?: string;
  /** Without it the dialog has no cancel button. */
  cancelText?: string;
  destructive?: boolean;
  /** A tap beside it does nothing. */
  mustAnswer?: boolean;
};

/** True only when the user said yes. */
export type Confirm = (options: ConfirmOptions) => Promise<boolean>;

export const ConfirmContext = createContext<Confirm>(() => Promise.resolve(false));
