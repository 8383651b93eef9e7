// Under which names the answers about Thorchain orders are kept, and how the device's own word gets there.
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

/** An order as this device knows it to be; the relay is asked again at once. */
export function applyThorchainOrder(networkMode: NetworkMode, order: ThorchainOrder): void {
  queryClient.setQueryData(thorchainOrderQueryKey(networkMode, order.id), order);
  useThorchainOrderCacheStore.getState().upsert(networkMode, order);
  void refreshThorchainQueries();
}

/** For a payment that was never made: merging would keep its transactions for ever. */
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
