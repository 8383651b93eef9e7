// One-time requests to the buy service that the user triggers. They're for the account on the screen, and are never
// retried automatically. `keyPrefix` names the screen.
import { useMutation } from "@tanstack/react-query";
import { useApiState } from "@/base/query/useApiState";
import { createPayOrder, notifyPayment } from "./buyClient";
import { readOrderNow, refreshBuyOrders, useBuyOwner } from "./orderQueries";
import type { PayOrderRequest } from "./payOrder";

/** Resolves to the new order's ID. */
export function useCreatePayOrder(keyPrefix: string) {
  const owner = useBuyOwner();
  return useApiState(
    useMutation({
      mutationKey: [`${keyPrefix}_CREATE_PAY_ORDER`],
      mutationFn: (request: PayOrderRequest) => createPayOrder(request, owner),
      // The order may exist even if the request failed.
      onSettled: () => void refreshBuyOrders(),
    }),
  );
}

export function useGetOrderDetails(keyPrefix: string) {
  const owner = useBuyOwner();
  return useApiState(
    useMutation({
      mutationKey: [`${keyPrefix}_ORDER_DETAILS`],
      mutationFn: (orderId: number) => readOrderNow(orderId, owner),
    }),
  );
}

export function useNotifyPayment(keyPrefix: string) {
  const owner = useBuyOwner();
  return useApiState(
    useMutation({
      mutationKey: [`${keyPrefix}_NOTIFY_PAYMENT`],
      mutationFn: (notice: object) => notifyPayment(notice, owner),
    }),
  );
}
