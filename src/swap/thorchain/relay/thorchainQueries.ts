// What screens read of Thorchain orders, and how they make, report and cancel them.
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

/** The lists of orders, whoever shows them. */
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

/** Only with a signer. */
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

/** How a buy's coin is to be paid in. */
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

/** The newest orders of the signing address; each answer goes into the cache. Polled only with `pollMs`. */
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
      // Here and not when it is drawn: a screen that comes back would write an old answer over a newer one.
      cache().upsertMany(networkMode, orders);
      // Else every answer would differ from the one before.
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
  /** True while the screen moves away: nothing more is asked or kept. */
  closingRef?: RefObject<boolean>;
  /** For whoever shows no time: the order stays the same object while only that runs. */
  withoutClock?: boolean;
};

/**
 * Follows an order until it ends. What the device knows of it shows at once, and without an answer; `query` tells of the
 * relay alone.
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
