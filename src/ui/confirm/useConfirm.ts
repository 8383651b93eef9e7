import { use } from "react";
import { ConfirmContext } from "./confirmContext";

/**
 * Returns a function that asks the user and resolves to the answer. Without a `ConfirmModalProvider` above, it shows
 * nothing and resolves to false.
 */
export const useConfirm = () => use(ConfirmContext);
