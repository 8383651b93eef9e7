import { createContext } from "react";

export type ConfirmOptions = {
  title?: string;
  message?: string;
  confirmText?: string;
  /** Without it the dialog has no cancel button. */
  cancelText?: string;
  destructive?: boolean;
  /** A tap outside the dialog does nothing. */
  mustAnswer?: boolean;
};

/** Resolves to true only if the user confirmed. For a notice, a tap outside it counts too. */
export type Confirm = (options: ConfirmOptions) => Promise<boolean>;

export const ConfirmContext = createContext<Confirm>(() => Promise.resolve(false));
