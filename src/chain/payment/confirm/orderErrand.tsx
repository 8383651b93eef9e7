import type { ComponentType, ReactNode } from "react";
import type { UserAccount } from "@/user/accounts/account";
import { loadedOnFirstUse } from "@/ui/parts/loadedOnFirstUse";
import type { PaymentErrand, PaymentTerms } from "./errand";

/**
 * The orders that can be paid, by kind. A feature adds its own, with what names one of them: plain data, best an id.
 *
 *     declare module "@/chain/payment/confirm/orderErrand" {
 *       interface PaymentOrders { bridge: { orderId: string } }
 *     }
 *
 * Whoever sends the user to a summary gives `order: { kind: "bridge", orderId }` along; `app/orderErrands.ts` says who
 * answers for it.
 */
export interface PaymentOrders {}

/** A parameter of the routes that pay. */
export type PaymentOrder = {
  [Kind in keyof PaymentOrders]: { kind: Kind } & PaymentOrders[Kind];
}[keyof PaymentOrders];

/** What the user is about to pay. */
export type OrderedPayment = {
  account: UserAccount;
  asset: "KELV" | { identifier: string; symbol: string; unitScale: number };
  /** As the summary was opened; of a token with the fee that is chosen now. */
  terms: PaymentTerms;
};

type UseErrand<Order> = (order: Order, payment: OrderedPayment) => PaymentErrand;

type ErrandProps<Order> = {
  order: Order;
  payment: OrderedPayment;
  children: (errand: PaymentErrand) => ReactNode;
};

/** `errandOf(async () => (await import("@/earn/bridge/useBridgeErrand")).useBridgeErrand)` */
export const errandOf = <Order extends object>(load: () => Promise<UseErrand<Order>>) =>
  loadedOnFirstUse(async () => {
    const useErrand = await load();
    return function OrderErrand({ order, payment, children }: ErrandProps<Order>) {
      return children(useErrand(order, payment));
    };
  });

export type OrderErrands = {
  [Kind in keyof PaymentOrders]: ComponentType<ErrandProps<PaymentOrders[Kind]>>;
};

let errands: OrderErrands | undefined;

/** `app/` says once who answers for which order. */
export const setOrderErrands = (list: OrderErrands): void => {
  errands = list;
};

type Props = {
  order?: PaymentOrder;
  payment: OrderedPayment;
  /** Draws the summary. */
  children: (errand: PaymentErrand) => ReactNode;
};

/** Finds the errand of an order; a payment without one has none. */
export function WithOrder({ order, payment, children }: Props) {
  if (!order) return children({});
  const { kind } = order as { kind: string };
  const Errand = Reflect.get(errands ?? {}, kind) as ComponentType<ErrandProps<object>> | undefined;
  // Paid as a plain payment, it would never reach its order.
  if (!Errand) throw new Error(`Nobody answers for the order "${kind}"`);
  return (
    <Errand order={order} payment={payment}>
      {children}
    </Errand>
  );
}
