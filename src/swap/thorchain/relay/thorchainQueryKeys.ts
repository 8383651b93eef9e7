// The query keys of Thorchain orders, and functions that update the cached responses with what this device knows.
import type { QueryKey } from "@tanstack/react-query";
import type { NetworkMode } from "@/base/config/networkModes";
import { queryClient } from "@/base/query/queryClient";
import { QUERY_KEYS } from "@/base/query/queryKeys";
import type { ThorchainOrder } from "./thorchainOrder";
import { useThorchainOrderCacheStore, withoutHashes } from "./useThorchainOrderCacheStore";

export const THORCHAIN_QUERIES: QueryKey = [QUERY_KEYS.SWAP, "thorchain"];

export const thorchainOrderQueryKey = (networkMode: NetworkMode, orderId: string): QueryKey => [
  ...THORCHAIN_QUERIES,
  "order",
  networkMode,
  orderId,
];

export const refreshThorchainQueries = (): Promise<void> =>
  queryClient.invalidateQueries({ queryKey: THORCHAIN_QUERIES });

/** Caches an order as this device knows it, and refetches it from the relay. */
export function applyThorchainOrder(networkMode: NetworkMode, order: ThorchainOrder): void {
  queryClient.setQueryData(thorchainOrderQueryKey(networkMode, order.id), order);
  useThorchainOrderCacheStore.getState().upsert(networkMode, order);
  void refreshThorchainQueries();
}

/** Removes the hashes of a payment that was never made. Otherwise, merging would bring them back. */
export function forgetThorchainHashes(
  networkMode: NetworkMode,
  orderId: string,
  hashes: readonly string[],
): void {
  queryClient.setQueryData<ThorchainOrder>(
    thorchainOrderQueryKey(networkMode, orderId),
    (order) => order && withoutHashes(order, hashes),
  );
  useThorchainOrderCacheStore.getState().forgetHashes(networkMode, orderId, hashes);
}
