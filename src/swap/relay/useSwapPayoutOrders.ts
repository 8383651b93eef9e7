import { useQueries, type UseQueryResult } from "@tanstack/react-query";
import { useMemo } from "react";
import { useShallow } from "zustand/react/shallow";
import { entryOf } from "@/base/collections/entriesByName";
import { hasFailed } from "@/base/query/useApiState";
import { useIsNVTEnabled } from "@/chain/tokens/tokenQueries";
import { isDAZAccount } from "@/user/accounts/account";
import { useCurrentAccount, useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import {
  LOCAL_SWAP_ORDER_LIMIT,
  useActiveSwapIds,
  useLastCompletedSwapId,
  useOtherAssetsStore,
  type OtherAssetsSwapMetadata,
} from "@/user/otherAssets/useOtherAssetsStore";
import { isThorchainBannerId } from "./bannerIds";
import { preferFresherSwapOrder, type SwapOrder, type SwapOrderResponse } from "./order";
import { swapOrderQueryOptions } from "./orderQueries";
import { indexCompletedBuyPayouts, orderBelongsToSwapAccount, type PayoutIndex } from "./payouts";
import { useSwapHistories } from "./useSwapHistories";

type Owner = { accountName: string; networkMode: string };

/** The swaps that this device has saved for an account. Their orders may be missing from the relay's lists. */
export function selectLocalSwapProbeIds(
  metadata: Partial<Record<string, OtherAssetsSwapMetadata>>,
  { accountName, networkMode }: Owner,
  activeIds: readonly string[],
  completedId: string | undefined,
): string[] {
  const own = Object.entries(metadata)
    .filter(([, swap]) => swap?.accountName === accountName && swap.networkMode === networkMode)
    .map(([swapId]) => swapId);
  const last = (ids: readonly string[]) => ids.slice(-LOCAL_SWAP_ORDER_LIMIT);
  const ids = [...last(activeIds), completedId ?? "", ...last(own)];
  return [...new Set(ids)].filter((id) => id !== "" && !isThorchainBannerId(id));
}

type Read = Pick<UseQueryResult, "data" | "isError" | "errorUpdateCount">;
/** While a wallet's list is being fetched with a new signature, `data` is the last response. That counts as fetched. */
const isFetched = (read: Read): boolean => read.data !== undefined || hasFailed(read);

const combineProbes = (probes: UseQueryResult<SwapOrderResponse>[]) => ({
  orders: probes.flatMap(({ data }) => data?.order ?? []),
  areFetched: probes.every(isFetched),
});

const NONE: PayoutIndex = new Map();

/** The account's completed buys, grouped by the transaction that paid them out. */
export function useSwapPayoutOrders(isWanted = true) {
  const account = useCurrentAccount();
  const accountName = account?.name ?? "";
  const shortAddress = (account && isDAZAccount(account) && account.shortAddress) || "";
  const networkMode = useCurrentAccountNetworkMode();
  const isNVTEnabled = useIsNVTEnabled();
  const isRead = isWanted && isNVTEnabled;
  const { addresses, reads } = useSwapHistories(isRead);

  const activeIds = useActiveSwapIds(accountName, networkMode);
  const completedId = useLastCompletedSwapId(accountName, networkMode);
  const probeIds = useOtherAssetsStore(
    useShallow(({ swapMetadataBySwapId }) =>
      selectLocalSwapProbeIds(
        swapMetadataBySwapId,
        { accountName, networkMode },
        activeIds,
        completedId,
      ),
    ),
  );
  const probes = useQueries({
    queries: probeIds.map((id) => ({
      ...swapOrderQueryOptions(networkMode, id, isRead),
      staleTime: 10_000,
    })),
    combine: combineProbes,
  });
  const historyReady =
    !isNVTEnabled ||
    (reads.every(
      ({ query, hasWallet, isSigned }) => (isSigned || !hasWallet) && isFetched(query),
    ) &&
      probes.areFetched);

  const [first, second, third] = reads.map(({ query }) => query.data?.orders);
  const [onEthereum = "", onBsc = "", onTron = ""] = addresses;
  const metadata = useOtherAssetsStore((state) => state.swapMetadataBySwapId);
  const ordersByHash = useMemo(() => {
    if (!isNVTEnabled) return NONE;
    const byId = new Map<string, SwapOrder>();
    for (const order of [first, second, third, probes.orders].flatMap((orders) => orders ?? [])) {
      byId.set(order.swap_id, preferFresherSwapOrder(byId.get(order.swap_id), order));
    }
    const own = [...byId.values()]
      .filter((order) =>
        orderBelongsToSwapAccount(order, shortAddress, [onEthereum, onBsc, onTron]),
      )
      .map((order) =>
        order.nvt_identifier
          ? order
          : { ...order, nvt_identifier: entryOf(metadata, order.swap_id)?.nvtIdentifier },
      );
    return indexCompletedBuyPayouts(own);
  }, [
    isNVTEnabled,
    first,
    second,
    third,
    probes.orders,
    metadata,
    shortAddress,
    onEthereum,
    onBsc,
    onTron,
  ]);
  return { ordersByHash, historyReady };
}
