import { queryOptions, useQueries, useQuery } from "@tanstack/react-query";
import {
  API_LOCAL_CACHE_TIME,
  API_REFETCH_INTERVAL,
  API_REFETCH_INTERVAL_FAST,
} from "@/base/config/constants";
import type { NetworkMode } from "@/base/config/networkModes";
import {
  getAppIdByNetworkMode,
  getBaseURLByNetworkMode,
  getBaseURLRegisterAddressByNetworkMode,
  getExplorerURLByNerworkMode,
} from "@/base/network/endpoints";
import { QUERY_KEYS } from "@/base/query/queryKeys";
import { refetchAfterError } from "@/base/query/refetchIntervals";
import { withApiState } from "@/base/query/useApiState";
import { useCurrentAccountNetworkMode, useUserStore } from "@/user/accounts/useUserStore";
import { chainStatus, getSummary, type NetworkDescription } from "./chainStatus";
import {
  getChainMempool,
  getChainTransactionHistoryDetail,
  getGasEstimateNoParams,
  type ChainTransaction,
} from "./publicChain";

/** All networks share one cached summary, since it's only used for estimates. */
export const useGetSummary = (enabled = true) =>
  useQuery({
    queryKey: [QUERY_KEYS.CHAIN_SUMMARY],
    queryFn: () => getSummary(),
    staleTime: API_LOCAL_CACHE_TIME,
    enabled,
  });

type StatusOptions = { enabled?: boolean; refetchInterval?: number | false };

export const useChainStatusQuery = (
  network: NetworkDescription,
  { enabled = true, refetchInterval = API_REFETCH_INTERVAL }: StatusOptions = {},
) =>
  withApiState(
    useQuery({
      queryKey: [QUERY_KEYS.CHAIN_STATUS, network.name, network.rpcUrl],
      queryFn: () => chainStatus(network),
      staleTime: 10_000,
      enabled,
      refetchInterval,
    }),
  );

/** URLs and IDs of the current network. `chainId` is undefined until the network's node has reported it. */
export function useCurrentNetworkModeInfo() {
  const name = useCurrentAccountNetworkMode();
  const networks = useUserStore((state) => state.customizedNetworks);
  const network = {
    name,
    rpcUrl: getBaseURLByNetworkMode(name, networks),
    appID: getAppIdByNetworkMode(name, networks),
    nnsUrl: getBaseURLRegisterAddressByNetworkMode(name, networks),
  };
  const { data } = useChainStatusQuery(network, { refetchInterval: false });
  return {
    ...network,
    explorerUrl: getExplorerURLByNerworkMode(name, networks),
    chainId: data?.chainId,
  };
}

export function useGasFeeNoParams() {
  const networkMode = useCurrentAccountNetworkMode();
  return useQuery({
    queryKey: [QUERY_KEYS.GAS_FEE_NO_PARAMS, networkMode],
    queryFn: () => getGasEstimateNoParams(networkMode),
  });
}

const heightOf = (transaction: ChainTransaction | undefined): number | undefined =>
  transaction?.blockHeight && transaction.blockHeight > 0 ? transaction.blockHeight : undefined;

/** Polls until the transaction is in a block. Hooks that wait for the same transaction share its requests. */
export const chainInclusionQueryOptions = (networkMode: NetworkMode, txid: string) =>
  queryOptions({
    queryKey: [QUERY_KEYS.CHAIN_TRANSACTION_HISTORY, networkMode, { txid }],
    queryFn: () => getChainTransactionHistoryDetail({ txid }, networkMode),
    retry: false,
    refetchInterval: ({ state }) => (heightOf(state.data) ? false : API_REFETCH_INTERVAL_FAST),
  });

/** The transaction as the chain reports it. With `poll`, refetches until it's in a block. */
export function useChainTransactionHistoryDetail(
  { txid }: { txid: string },
  enabled: boolean,
  poll = false,
) {
  const options = chainInclusionQueryOptions(useCurrentAccountNetworkMode(), txid);
  return useQuery({
    ...options,
    ...(!poll && { retry: 3, refetchInterval: refetchAfterError }),
    enabled,
  });
}

/** The transaction's block height, looked up if the transaction was still pending when the history was loaded. */
export function useResolvedBlockHeight(txid: string, blockHeight: number): number {
  const options = chainInclusionQueryOptions(useCurrentAccountNetworkMode(), txid);
  const { data } = useQuery({ ...options, enabled: blockHeight < 0 && txid !== "" });
  return heightOf(data) ?? blockHeight;
}

const knownHeights = (queries: { data: ChainTransaction | undefined }[]) =>
  queries.map(({ data }) => heightOf(data));

/** The transactions' block heights. Undefined for those that are still pending. */
export function useInclusionHeights(txids: readonly string[]): (number | undefined)[] {
  const networkMode = useCurrentAccountNetworkMode();
  return useQueries({
    queries: txids.map((txid) => chainInclusionQueryOptions(networkMode, txid)),
    combine: knownHeights,
  });
}

/** The transaction's entry in the mempool, if it has one. */
export function useChainMempool(txid: string, enabled: boolean) {
  const networkMode = useCurrentAccountNetworkMode();
  return useQuery({
    queryKey: [QUERY_KEYS.CHAIN_MEMPOOL, networkMode],
    queryFn: () => getChainMempool(networkMode),
    select: ({ transactions }) => transactions.find((transaction) => transaction.txid === txid),
    enabled,
    refetchInterval: API_REFETCH_INTERVAL_FAST,
  });
}
