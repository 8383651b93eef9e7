import { onlineManager } from "@tanstack/react-query";
import { useMemo } from "react";
import { hasFailed } from "@/base/query/useApiState";
import { useIsNVTEnabled } from "@/chain/tokens/tokenQueries";
import { reloadSecrets } from "@/security/vault/hydrateSecrets";
import { mergeOrders } from "@/swap/relay/order";
import { useSwapHistories } from "@/swap/relay/useSwapHistories";
import { useThorchainOwner } from "@/swap/thorchain/banners/useThorchainOwner";
import { ownedThorchainOrders } from "@/swap/thorchain/relay/thorchainOwner";
import { useThorchainOrders } from "@/swap/thorchain/relay/thorchainQueries";
import { useThorchainSigner } from "@/swap/thorchain/relay/useThorchainSigner";
import type { TradeOrderStatusFilter, TradeOrderTypeFilter } from "@/swap/tradeTerms";
import { useCurrentAccount, useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import { useGetOrderHistory } from "../buy/orderQueries";
import { mergeOrderItems, type TradeOrderItem } from "./orderItem";
import { matchesStatusFilter } from "./orderStatus";

/** The parts of a query that matter here. */
export type OrderSource = {
  data?: unknown;
  isError: boolean;
  errorUpdateCount: number;
  fetchStatus: string;
  refetch: (options?: { throwOnError?: boolean }) => Promise<unknown>;
};

/**
 * The combined state of the queries behind a list. Pass only the active ones, since all of them are awaited and
 * refetched.
 */
export function sourcesState(active: readonly OrderSource[]) {
  /** The last request failed, or is waiting for a connection. */
  const isUnread = (source: OrderSource) => hasFailed(source) || source.fetchStatus === "paused";
  return {
    hasFailed: active.some(isUnread),
    isLoading: active.some((source) => source.data === undefined && !isUnread(source)),
    hasAnswered: active.every((source) => source.data !== undefined),
    /** Waits for all requests, and rejects if one of them fails or if there's no connection. */
    refetchAll: async () => {
      const reads = active.map((source) => source.refetch({ throwOnError: true }));
      const results = Promise.allSettled(reads);
      // Without a connection, the requests don't start until it's back, which may take forever.
      if (reads.length > 0 && !onlineManager.isOnline()) throw new Error("No connection");
      const failed = (await results).find(({ status }) => status === "rejected");
      if (failed) throw new Error("An order list could not be read");
    },
  };
}

type MergedOrdersParams = {
  type: TradeOrderTypeFilter;
  statusFilter: TradeOrderStatusFilter;
  isFocused: boolean;
};

/** The account's orders that match the filters, newest first. */
export function useMergedOrders({ type, statusFilter, isFocused }: MergedOrdersParams) {
  const account = useCurrentAccount();
  const networkMode = useCurrentAccountNetworkMode();
  const areSwapsRead = useIsNVTEnabled() && isFocused && type === "swap";
  const arePurchasesRead = isFocused && type === "buy" && !!account?.detectorRootKey;

  const histories = useSwapHistories(areSwapsRead, { ofWallets: true });
  const { reads } = histories;
  const isLocked = areSwapsRead && histories.isLocked;
  const { signer } = useThorchainSigner();
  const thorchain = useThorchainOrders(networkMode, signer, areSwapsRead);
  const purchases = useGetOrderHistory(undefined, arePurchasesRead, { staleTime: 10_000 });
  const owner = useThorchainOwner();

  const [first, second, third] = reads.map(({ query }) => query.data?.orders);
  const ofThorchain = thorchain.data?.orders;
  const bought = purchases.data;
  const all = useMemo(
    () =>
      mergeOrderItems(
        mergeOrders([first, second, third]),
        ownedThorchainOrders(ofThorchain, [], owner),
        bought ?? [],
      ),
    [first, second, third, ofThorchain, owner, bought],
  );
  const orders = useMemo(
    () =>
      all.filter(
        (item: TradeOrderItem) =>
          (item.kind === "buy" ? "buy" : "swap") === type &&
          matchesStatusFilter(item, statusFilter),
      ),
    [all, type, statusFilter],
  );

  const wallets = areSwapsRead ? reads.filter(({ hasWallet }) => hasWallet) : [];
  const state = sourcesState([
    ...wallets.filter(({ isSigned }) => isSigned).map(({ query }) => query),
    ...(areSwapsRead && signer ? [thorchain] : []),
    ...(arePurchasesRead ? [purchases] : []),
  ]);
  const isSigning = wallets.some((wallet) => wallet.isSigning);
  return {
    ...state,
    orders,
    /** The device hasn't released the keys that sign the requests. */
    isLocked,
    hasFailed: state.hasFailed || isLocked,
    refetchAll: () => Promise.all([isLocked && reloadSecrets(), state.refetchAll()]),
    isLoading: state.isLoading || isSigning,
    hasAnswered: state.hasAnswered && !isSigning,
  };
}
