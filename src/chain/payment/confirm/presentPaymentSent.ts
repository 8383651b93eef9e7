import { TaskExecutionState } from "@/base/errors/taskExecutionState";
import { queryClient } from "@/base/query/queryClient";
import { refreshHistories } from "../../node/historyPaging";
import { forgetPlainPayment } from "../usePlainPaymentStore";
import type { PaymentSentParams, PaymentSentReturnTo } from "./paymentSent";
import { useSendProgressStore } from "./useSendProgressStore";

type Route = { name: string; params?: object };
type Stack = {
  reset: (state: { index: number; routes: Route[] }) => void;
  popTo: (name: string, params?: object, options?: { merge: boolean }) => void;
  navigate: (name: string, params: object, options: { pop: boolean }) => void;
};

const resetStack = (navigation: object, routes: Route[]) =>
  (navigation as Stack).reset({ index: routes.length - 1, routes });

/** Leaves a payment and goes straight to where its result page would lead. */
export function leavePayment(navigation: object, returnTo: PaymentSentReturnTo): void {
  useSendProgressStore.getState().clear();
  const stack = navigation as Stack;
  if (returnTo.kind === "screen") stack.popTo(returnTo.route, undefined, { merge: true });
  else if (returnTo.above) resetStack(navigation, homeRoutes(returnTo));
  else stack.navigate("home", { screen: returnTo.screen }, { pop: true });
}

const homeRoutes = ({ screen, above }: PaymentSentReturnTo & { kind: "home" }): Route[] => [
  { name: "home", params: { screen } },
  ...(above ? [{ name: above.route, params: above.params }] : []),
];

/**
 * Shows a payment's result, either on the result page or on the screen that `returnTo` names. The user can't go back to
 * the payment from there.
 */
export function presentPaymentSent(navigation: object, params: PaymentSentParams): void {
  const { returnTo, status, txId } = params;
  refreshHistories(queryClient);
  if (returnTo.kind === "screen") {
    // The user sees the success on the screen that they return to. Forget the payment here, since the result page,
    // which usually does that, isn't opened.
    if (status === TaskExecutionState.SUCCESS && txId) void forgetPlainPayment(txId);
    return leavePayment(navigation, returnTo);
  }
  useSendProgressStore.getState().clear();
  resetStack(navigation, [...homeRoutes(returnTo), { name: "paymentSent", params }]);
}
