// The user may go on while his order is being made. No screen opens over what he does then; a short notice tells him
// where to find the order.
import { toast } from "@/base/toast/toast";
import { i18n } from "@/i18n/i18n";
import { mayHaveArrived } from "./submitErrors";

const showWarning = (text1: string) => toast.show({ type: "warning", text1, position: "bottom" });

export const notifyOrderCreated = () =>
  showWarning(i18n.t("trade:form.errors.detailsFailedAfterCreate"));

export const notifyCreateTimeout = () => showWarning(i18n.t("trade:form.errors.createTimeout"));

/** Of a refusal there is nothing to tell to somebody who has left. */
export function notifyIfMaybeCreated(error: unknown): void {
  if (mayHaveArrived(error)) notifyCreateTimeout();
}
