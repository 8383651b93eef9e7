import type { ComponentType, ReactNode } from "react";
import type { UserAccount } from "@/user/accounts/account";
import { lazyScreen } from "@/ui/navigation/lazyScreen";
import type { PaymentPlugin, PaymentTerms } from "./plugin";

/**
 * The kinds of orders that can be paid. Each feature adds its own kind, with the data that identifies an order. This
 * must be plain data, ideally an ID.
 *
 *     declare module "@/chain/payment/confirm/orderPlugin" {
 *       interface PaymentOrders { bridge: { orderId: string } }
 *     }
 *
 * To let the user pay an order, open a summary with `order: { kind: "bridge", orderId }`. `app/orderPlugins.ts` has the
 * plugin for each kind.
 */
export interface PaymentOrders {}

/** A parameter of the summary routes. */
export type PaymentOrder = {
  [Kind in keyof PaymentOrders]: { kind: Kind } & PaymentOrders[Kind];
}[keyof PaymentOrders];

/** What the user is about to pay. */
export type OrderedPayment = {
  account: UserAccount;
  asset: "KELV" | { identifier: string; symbol: string; unitScale: number };
  /** The terms that the summary was opened with. For tokens, `fee` is the currently selected one. */
  terms: PaymentTerms;
};

type UsePlugin<Order> = (order: Order, payment: OrderedPayment) => PaymentPlugin;

type PluginProps<Order> = {
  order: Order;
  payment: OrderedPayment;
  children: (plugin: PaymentPlugin) => ReactNode;
};

/**
 * Loads a plugin's code when it's first needed:
 * `lazyOrderPlugin(async () => (await import("@/earn/bridge/useBridgePlugin")).useBridgePlugin)`
 */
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

/** Called once at startup, with `ORDER_PLUGINS` from `app/`. */
export const setOrderPlugins = (list: OrderPlugins): void => {
  plugins = list;
};

type Props = {
  order?: PaymentOrder;
  payment: OrderedPayment;
  /** Renders the summary. */
  children: (plugin: PaymentPlugin) => ReactNode;
};

/** Renders the summary with the order's plugin, or with an empty one if there's no order. */
export function WithOrder({ order, payment, children }: Props) {
  if (!order) return children({});
  const { kind } = order as { kind: string };
  const Plugin = Reflect.get(plugins ?? {}, kind) as ComponentType<PluginProps<object>> | undefined;
  // Never fall back to a plain payment, which would lack the order's terms, checks, and recorder.
  if (!Plugin) throw new Error(`No plugin for orders of the kind "${kind}"`);
  return (
    <Plugin order={order} payment={payment}>
      {children}
    </Plugin>
  );
}
