import { use } from "react";
import { ConfirmContext } from "./confirmContext";

/** Asks the user and waits for the answer. Outside the app's screens it shows nothing and answers no. */
export const useConfirm = () => use(ConfirmContext);
