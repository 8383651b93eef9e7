// What a screen asks of the buy service once, when its user wants it: for the account of that screen. Nothing is tried
// again by itself. `keyPrefix` names the screen.
import { useMutation } from "@tanstack/react-query";
import { useApiState } from "@/base/query/useApiState";
import { createPayOrder, notifyPayment } from "./buyClient";
import { readOrderNow, refreshBuyOrders, useBuyOwner } from "./orderQueries";
import type { PayOrderRequest } from "./payOrder";

/** Resolves to the new order's id. */
export function useCreatePayOrder(keyPrefix: string) {
  const owner = useBuyOwner();
  return useApiState(
    useMutation({
      mutationKey: [`${keyPrefix}_CREATE_PAY_ORDER`],
      mutationFn: (request: PayOrderRequest) => createPayOrder(request, owner),
      // The order may be there whatever has come back.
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
