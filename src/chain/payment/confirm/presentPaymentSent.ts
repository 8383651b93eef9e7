import { queryClient } from "@/base/query/queryClient";
import { refreshHistories } from "../../node/historyPaging";
import type { PaymentSentParams } from "./paymentSent";
import { useSendProgressStore } from "./useSendProgressStore";

type Stack = {
  reset: (state: { index: number; routes: { name: string; params?: object }[] }) => void;
};

/** Ends the payment under way and shows its result, with nothing below it but where the user goes from there. */
export function presentPaymentSent(navigation: object, params: PaymentSentParams): void {
  useSendProgressStore.getState().clear();
  refreshHistories(queryClient);
  const routes = [
    { name: "home", params: { screen: params.returnTo.screen } },
    { name: "paymentSent", params },
  ];
  (navigation as Stack).reset({ index: routes.length - 1, routes });
}
