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

/** A query of the cache. */
export type OrderSource = {
  data?: unknown;
  isError: boolean;
  errorUpdateCount: number;
  fetchStatus: string;
  refetch: (options?: { throwOnError?: boolean }) => Promise<unknown>;
};

/** How the reads behind a list stand. An inactive one is left out: it is neither waited for nor asked again. */
export function sourcesState(active: readonly OrderSource[]) {
  /** The last read has failed, or waits for the connection. */
  const isUnread = (source: OrderSource) => hasFailed(source) || source.fetchStatus === "paused";
  return {
    hasFailed: active.some(isUnread),
    isLoading: active.some((source) => source.data === undefined && !isUnread(source)),
    hasAnswered: active.every((source) => source.data !== undefined),
    /** Ends with the reads that it has started, and rejects when one of them has failed. */
    refetchAll: async () => {
      const reads = active.map((source) => source.refetch({ throwOnError: true }));
      const results = Promise.allSettled(reads);
      // Such reads begin when the connection is back, and nobody knows when that will be.
      if (reads.length > 0 && !onlineManager.isOnline()) throw new Error("No connection");
      const failed = (await results).find(({ status }) => status === "rejected");
      if (failed) throw new Error("An order list could not be read");
    },
  };
}

type MergedOrdersParams = {
  type: TradeOrderTypeFilter;
  statusFilter: TradeOrderStatusFilter;
  /** The list is in front. */
  isFocused: boolean;
};

/** All orders of the account that the filters let through, the newest first. */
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
    /** The device has not handed over what signs for the lists. */
    isLocked,
    hasFailed: state.hasFailed || isLocked,
    refetchAll: () => Promise.all([isLocked && reloadSecrets(), state.refetchAll()]),
    isLoading: state.isLoading || isSigning,
    hasAnswered: state.hasAnswered && !isSigning,
  };
}
