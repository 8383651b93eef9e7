// The user may go on while his order is being made. No screen opens over what he does then; a short notice tells him
// where to find the order.
import { HttpFailure } from "@/base/http/httpFailure";
import { toast } from "@/base/toast/toast";
import { i18n } from "@/i18n/i18n";
import { isSwapCreateTimeoutError } from "../relay/swapRelayClient";

/** The service may have made the order all the same. */
export const hasNoAnswer = (failure: unknown): boolean =>
  isSwapCreateTimeoutError(failure) ||
  (failure instanceof HttpFailure && !failure.response && failure.code !== "ERR_UNSENT");

const warn = (text1: string) => toast.show({ type: "warning", text1, position: "bottom" });

export const tellOfLeftOrder = () => warn(i18n.t("trade:form.errors.detailsFailedAfterCreate"));

export const tellOfUnansweredOrder = () => warn(i18n.t("trade:form.errors.createTimeout"));

/** Of a refusal there is nothing to tell to somebody who has left. */
export function tellOfLeftFailure(failure: unknown): void {
  if (hasNoAnswer(failure)) tellOfUnansweredOrder();
}
