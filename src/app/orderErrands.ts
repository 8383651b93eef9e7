import type { OrderErrands } from "@/chain/payment/confirm/orderErrand";

/** Who answers for each kind of order when it is paid. */
export const ORDER_ERRANDS: OrderErrands = {};
