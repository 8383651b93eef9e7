// The Thorchain orders that this device has seen, for all of its accounts. They can be shown offline, and keep what
// only this device knows about them.
import { replaceEqualDeep } from "@tanstack/react-query";
import { entryOf, validEntries, withoutEntry, type ByName } from "@/base/collections/entriesByName";
import { createPersistedStore } from "@/base/storage/persistedStore";
import { mergeThorchainOrder } from "./mergeThorchainOrders";
import { thorchainOrderSchema, type ThorchainOrder } from "./thorchainOrder";

type Orders = ByName<ThorchainOrder>;

type Cache = {
  orders: Orders;
  upsert: (networkMode: string, order: ThorchainOrder) => void;
  upsertMany: (networkMode: string, orders: readonly ThorchainOrder[]) => void;
  remove: (networkMode: string, orderId: string) => void;
  /** Removes the hashes of a payment that was never made. Otherwise, merging would bring them back. */
  forgetHashes: (networkMode: string, orderId: string, hashes: readonly string[]) => void;
};

const keyOf = (networkMode: string, orderId: string) => `${networkMode}:${orderId}`;

/** Removes the remaining seconds, which are only accurate at the time of the response. */
export function withoutThorchainClock(order: ThorchainOrder): ThorchainOrder {
  const still = { ...order };
  delete still.remaining_seconds;
  return still;
}

/** Returns the same map if nothing is new, so that nothing is saved or rerendered. */
function withOrders(all: Orders, added: readonly (readonly [string, ThorchainOrder])[]): Orders {
  const changed = added.flatMap(([key, order]) => {
    const cached = entryOf(all, key);
    const merged = withoutThorchainClock(mergeThorchainOrder(cached, order));
    const next = replaceEqualDeep(cached, merged) as ThorchainOrder;
    return next === cached ? [] : [[key, next] as const];
  });
  return changed.length === 0 ? all : { ...all, ...Object.fromEntries(changed) };
}

export const useThorchainOrderCacheStore = createPersistedStore<Cache, Pick<Cache, "orders">>(
  {
    name: "thorchain-order-cache",
    saved: ({ orders }) => ({ orders }),
    restore: ({ orders }): Pick<Cache, "orders"> => {
      const saved = Object.entries(validEntries(orders)).flatMap(([key, order]) => {
        const parsed = thorchainOrderSchema(order);
        return parsed ? [[key, parsed] as const] : [];
      });
      // A response may have arrived before the saved orders were loaded.
      const fresh = Object.entries(useThorchainOrderCacheStore.getState().orders);
      return { orders: withOrders(Object.fromEntries(saved), fresh) };
    },
  },
  (set) => {
    const change = (next: (orders: Orders) => Orders) =>
      set((state) => {
        const orders = next(state.orders);
        return orders === state.orders ? state : { orders };
      });
    const upsertMany: Cache["upsertMany"] = (networkMode, orders) =>
      change((all) =>
        withOrders(
          all,
          orders.map((order) => [keyOf(networkMode, order.id), order]),
        ),
      );
    return {
      orders: {},
      upsert: (networkMode, order) => upsertMany(networkMode, [order]),
      upsertMany,
      remove: (networkMode, orderId) =>
        change((all) => withoutEntry(all, keyOf(networkMode, orderId))),
      forgetHashes: (networkMode, orderId, hashes) =>
        change((all) => {
          const key = keyOf(networkMode, orderId);
          const order = entryOf(all, key);
          if (!order) return all;
          const next = withoutHashes(order, hashes);
          return next === order ? all : { ...all, [key]: next };
        }),
    };
  },
);

/** Returns the same order if it contains none of the hashes. */
export function withoutHashes(order: ThorchainOrder, hashes: readonly string[]): ThorchainOrder {
  const { legs } = order;
  const attempts = legs?.thorchain;
  const isGone = (hash: string | undefined) => hash !== undefined && hashes.includes(hash);
  const inToken = isGone(legs?.nvt?.source_tx_hash);
  if (!inToken && !attempts?.some((leg) => isGone(leg.deposit_tx_hash))) return order;
  return {
    ...order,
    legs: {
      ...legs,
      ...(inToken && { nvt: { ...legs?.nvt, source_tx_hash: "" } }),
      ...(attempts && {
        thorchain: attempts.map((leg) =>
          isGone(leg.deposit_tx_hash) ? { ...leg, deposit_tx_hash: "" } : leg,
        ),
      }),
    },
  };
}

export const thorchainCachedOrders = (orders: Orders, networkMode: string): ThorchainOrder[] =>
  Object.entries(orders)
    .filter(([key]) => key.startsWith(`${networkMode}:`))
    .map(([, order]) => order);

export const cachedThorchainOrder = (
  networkMode: string,
  orderId: string | undefined,
): ThorchainOrder | undefined =>
  orderId
    ? entryOf(useThorchainOrderCacheStore.getState().orders, keyOf(networkMode, orderId))
    : undefined;

export const useCachedThorchainOrder = (
  networkMode: string,
  orderId: string | undefined,
): ThorchainOrder | undefined =>
  useThorchainOrderCacheStore(({ orders }) =>
    orderId ? entryOf(orders, keyOf(networkMode, orderId)) : undefined,
  );
