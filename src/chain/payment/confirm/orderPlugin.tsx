import type { ComponentType, ReactNode } from "react";
import type { UserAccount } from "@/user/accounts/account";
import { lazyScreen } from "@/ui/navigation/lazyScreen";
import type { PaymentPlugin, PaymentTerms } from "./plugin";

/**
 * The orders that can be paid, by kind. A feature adds its own, with what names one of them: plain data, best an id.
 *
 *     declare module "@/chain/payment/confirm/orderPlugin" {
 *       interface PaymentOrders { bridge: { orderId: string } }
 *     }
 *
 * Whoever sends the user to a summary gives `order: { kind: "bridge", orderId }` along; `app/orderPlugins.ts` says who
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

type UsePlugin<Order> = (order: Order, payment: OrderedPayment) => PaymentPlugin;

type PluginProps<Order> = {
  order: Order;
  payment: OrderedPayment;
  children: (plugin: PaymentPlugin) => ReactNode;
};

/** `lazyOrderPlugin(async () => (await import("@/earn/bridge/useBridgePlugin")).useBridgePlugin)` */
export const lazyOrderPlugin = <Order extends object>(load: () => Promise<UsePlugin<Order>>) =>
  lazyScreen(async () => {
    const usePlugin = await load();
    return function OrderPlugin({ order, payment, children }: PluginProps<Order>) {
      return children(usePlugin(order, payment));
    };
  });

export type OrderPlugins = {
  [Kind in keyof PaymentOrders]: ComponentType<PluginProps<PaymentOrders[Kind]>>;
};

let plugins: OrderPlugins | undefined;

/** `app/` says once who answers for which order. */
export const setOrderPlugins = (list: OrderPlugins): void => {
  plugins = list;
};

type Props = {
  order?: PaymentOrder;
  payment: OrderedPayment;
  /** Draws the summary. */
  children: (plugin: PaymentPlugin) => ReactNode;
};

/** Finds the plugin of an order; a payment without one has none. */
export function WithOrder({ order, payment, children }: Props) {
  if (!order) return children({});
  const { kind } = order as { kind: string };
  const Plugin = Reflect.get(plugins ?? {}, kind) as ComponentType<PluginProps<object>> | undefined;
  // Paid as a plain payment, it would never reach its order.
  if (!Plugin) throw new Error(`Nobody answers for the order "${kind}"`);
  return (
    <Plugin order={order} payment={payment}>
      {children}
    </Plugin>
  );
}
