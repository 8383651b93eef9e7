// Queries for the rewards that swaps earn.
import { useQuery, type QueryKey } from "@tanstack/react-query";
import type { NetworkMode } from "@/base/config/networkModes";
import { QUERY_KEYS } from "@/base/query/queryKeys";
import {
  getAirdropConfig,
  getAirdropDetail,
  getAirdropHistory,
  type AirdropHistoryParams,
  type AirdropRecord,
} from "./airdropClient";

/**
 * The first part of each key in this file. What follows it, "result", "config", "history" or
 * "detail", keeps the differently shaped responses in separate cache entries.
 */
const { SWAP_AIRDROP } = QUERY_KEYS;
const STALE_TIME_MS = 10_000;
const POLL_INTERVAL_MS = 10_000;

type Enabled = { enabled?: boolean };

/**
 * Any other status, even one that the client doesn't know, counts as settled and ends the polling
 * below.
 */
const isPending = ({ status }: AirdropRecord) => status === "pending";

/**
 * Exported because `useAirdropToast` builds its own queries. With the network mode in the key, the
 * same swap ID on two networks gets two entries.
 */
export const airdropResultQueryKey = (networkMode: NetworkMode, swapId: string): QueryKey => [
  SWAP_AIRDROP,
  "result",
  networkMode,
  swapId,
];

export const useAirdropConfig = (networkMode: NetworkMode, { enabled = true }: Enabled = {}) =>
  useQuery({
    queryKey: [SWAP_AIRDROP, "config", networkMode],
    queryFn: () => getAirdropConfig(networkMode),
    staleTime: 60_000,
    retry: 1,
    enabled,
  });

/** Refetched while a reward is pending. */
export const useAirdropHistory = (
  networkMode: NetworkMode,
  params: AirdropHistoryParams,
  { enabled = true }: Enabled = {},
) =>
  useQuery({
    queryKey: [SWAP_AIRDROP, "history", networkMode, params],
    queryFn: () => getAirdropHistory(networkMode, params),
    staleTime: STALE_TIME_MS,
    retry: 1,
    // One pending reward is enough to have the whole list fetched again after 10 seconds. Without
    // data, or once none is pending, this is false, which turns the polling off.
    refetchInterval: ({ state }) => !!state.data?.items.some(isPending) && POLL_INTERVAL_MS,
    enabled,
  });

/** `norvaneAddress`: the address of the account that earned the reward. */
export const useAirdropDetail = (
  networkMode: NetworkMode,
  airdropId: string,
  norvaneAddress: string,
  { enabled = true }: Enabled = {},
) =>
  useQuery({
    queryKey: [SWAP_AIRDROP, "detail", networkMode, airdropId, norvaneAddress],
    queryFn: () => getAirdropDetail(networkMode, airdropId, norvaneAddress),
    staleTime: STALE_TIME_MS,
    retry: 1,
    // Missing data also gives false, so a failed first request isn't polled.
    refetchInterval: ({ state }) => !!state.data && isPending(state.data) && POLL_INTERVAL_MS,
    enabled: enabled && airdropId !== "" && norvaneAddress !== "",
  });
