// Users can leave the form while their order is being created. The order's screen doesn't open then. Instead, a toast
// tells them where to find the order.
import { toast } from "@/base/toast/toast";
import { i18n } from "@/i18n/i18n";
import { mayHaveArrived } from "./submitErrors";

const showWarning = (text1: string) => toast.show({ type: "warning", text1, position: "bottom" });

export const notifyOrderCreated = () =>
  showWarning(i18n.t("trade:form.errors.detailsFailedAfterCreate"));

export const notifyCreateTimeout = () => showWarning(i18n.t("trade:form.errors.createTimeout"));

/** If the relay refused the order, users who have left the form don't need to know. */
export function notifyIfMaybeCreated(error: unknown): void {
  if (mayHaveArrived(error)) notifyCreateTimeout();
}
