// React Query hooks that read, create, report, and cancel Thorchain orders.
import { type Query, type QueryKey, useMutation, useQuery } from "@tanstack/react-query";
import { type RefObject, useMemo } from "react";
import type { NetworkMode } from "@/base/config/networkModes";
import { queryClient } from "@/base/query/queryClient";
import { refetchAfterError } from "@/base/query/refetchIntervals";
import { isSwapOrderNotFoundError, SWAP_POLL_MS } from "../../relay/orderQueries";
import type { SwapRequestSigner } from "../../relay/requestSigning";
import { noteThorchainResponse } from "../noteThorchainResponse";
import { mergeThorchainOrder } from "./mergeThorchainOrders";
import {
  cancelThorchainOrder,
  createThorchainOrder,
  createThorchainQuote,
  getThorchainCounterAssets,
  getThorchainCustomerDeposit,
  getThorchainOrder,
  getThorchainOrders,
  reportThorchainCustomerDeposit,
  type ThorchainCreateRequest,
  type ThorchainQuoteRequest,
} from "./thorchainClient";
import { isThorchainTerminalStatus, type ThorchainOrder } from "./thorchainOrder";
import { THORCHAIN_QUERIES, thorchainOrderQueryKey } from "./thorchainQueryKeys";
import {
  useCachedThorchainOrder,
  useThorchainOrderCacheStore,
  withoutThorchainClock,
} from "./useThorchainOrderCacheStore";

/** Refreshes the lists of orders on all screens. */
export const refreshThorchainOrders = (): Promise<void> =>
  queryClient.invalidateQueries({ queryKey: [...THORCHAIN_QUERIES, "orders"] });

type Signer = SwapRequestSigner | undefined;

const addressOf = (signer: Signer) =>
  signer?.addressType === "evm" ? signer.account.address.toLowerCase() : "";

export const thorchainOrdersQueryKey = (networkMode: NetworkMode, signer: Signer): QueryKey => [
  ...THORCHAIN_QUERIES,
  "orders",
  networkMode,
  addressOf(signer),
];

const cache = () => useThorchainOrderCacheStore.getState();

/** Disabled without a signer. */
export const useThorchainCounterAssets = (
  networkMode: NetworkMode,
  signer: Signer,
  enabled = true,
) =>
  useQuery({
    queryKey: [...THORCHAIN_QUERIES, "counter-assets", networkMode],
    queryFn: () => getThorchainCounterAssets(networkMode, signer!),
    enabled: enabled && signer !== undefined,
    staleTime: 0,
    retry: 1,
    refetchOnMount: "always",
  });

type Signed<T> = { signer: SwapRequestSigner } & T;

export const useThorchainQuote = (networkMode: NetworkMode) =>
  useMutation({
    mutationFn: ({ signer, body }: Signed<{ body: ThorchainQuoteRequest }>) =>
      createThorchainQuote(networkMode, signer, body),
  });

export const useCreateThorchainOrder = (networkMode: NetworkMode) =>
  useMutation({
    mutationFn: ({ signer, body }: Signed<{ body: ThorchainCreateRequest }>) =>
      createThorchainOrder(networkMode, signer, body),
    onSuccess: (order) => cache().upsert(networkMode, order),
  });

/** Fetches the instructions for paying a buy's coin. */
export const useThorchainCustomerDeposit = (networkMode: NetworkMode) =>
  useMutation({
    mutationFn: ({ signer, orderId }: Signed<{ orderId: string }>) =>
      getThorchainCustomerDeposit(networkMode, signer, orderId),
  });

export const useReportThorchainCustomerDeposit = (networkMode: NetworkMode) =>
  useMutation({
    mutationFn: ({ signer, orderId, txHash }: Signed<{ orderId: string; txHash: string }>) =>
      reportThorchainCustomerDeposit(networkMode, signer, orderId, txHash),
    onSuccess: (order) => cache().upsert(networkMode, order),
  });

export const useCancelThorchainOrder = (networkMode: NetworkMode) =>
  useMutation({
    mutationFn: ({ signer, orderId }: Signed<{ orderId: string }>) =>
      cancelThorchainOrder(networkMode, signer, orderId),
    onSuccess: (order) => cache().upsert(networkMode, order),
  });

/** The newest orders of the signing address. Each response is added to the cache. Polls if `pollMs` is set. */
export function useThorchainOrders(
  networkMode: NetworkMode,
  signer: Signer,
  enabled = true,
  pollMs = 0,
) {
  return useQuery({
    queryKey: thorchainOrdersQueryKey(networkMode, signer),
    queryFn: async () => {
      const { orders, next_cursor } = await getThorchainOrders(networkMode, signer!);
      for (const order of orders) noteThorchainResponse(networkMode, order);
      // Update the cache here, not during rendering. Otherwise, a screen that's shown again would overwrite newer data
      // with an old response.
      cache().upsertMany(networkMode, orders);
      // Otherwise, the remaining time would make every response differ from the previous one.
      return { orders: orders.map(withoutThorchainClock), next_cursor };
    },
    enabled: enabled && signer !== undefined,
    staleTime: 10_000,
    refetchInterval: pollMs > 0 ? pollMs : refetchAfterError,
  });
}

type FollowOptions = {
  pollMs?: number;
  enabled?: boolean;
  /** True while the screen is closing. Polling stops then, and late responses aren't saved. */
  closingRef?: RefObject<boolean>;
  /** For callers that don't show the remaining time. The order stays the same object if nothing else changes. */
  withoutClock?: boolean;
};

/**
 * Polls an order while it's in progress. `order` includes this device's saved copy, so it can be available even without
 * a response. `query` is only about the relay.
 */
export function useThorchainOrder(
  networkMode: NetworkMode,
  orderId: string | undefined,
  signer: Signer,
  { pollMs = SWAP_POLL_MS, enabled = true, closingRef, withoutClock }: FollowOptions = {},
) {
  const query = useQuery({
    queryKey: thorchainOrderQueryKey(networkMode, orderId ?? ""),
    queryFn: async () => {
      const order = await getThorchainOrder(networkMode, signer!, orderId!);
      noteThorchainResponse(networkMode, order);
      if (!closingRef?.current) cache().upsert(networkMode, order);
      return order;
    },
    enabled: enabled && signer !== undefined && !!orderId,
    retry: false,
    refetchInterval: ({ state }: Query<ThorchainOrder>) =>
      !closingRef?.current &&
      !isSwapOrderNotFoundError(state.error) &&
      !(state.data && isThorchainTerminalStatus(state.data.status)) &&
      pollMs,
    select: withoutClock ? withoutThorchainClock : undefined,
  });
  const { data: fetched } = query;
  const cached = useCachedThorchainOrder(networkMode, orderId);
  const order = useMemo(
    () => (fetched ? mergeThorchainOrder(cached, fetched) : cached),
    [cached, fetched],
  );
  return { order, query };
}
