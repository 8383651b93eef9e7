/*
 * Keeps the swap banners and the saved swap lists in step with Thorchain orders. One hook narrows
 * the account's saved swap ids to those that match its owner data, and clears foreign Thorchain
 * ids out of the store. The two watch hooks take a single swap id, poll its order, and return it
 * with a callback that dismisses the banner. When a running order ends, its id leaves the active
 * list, and if it completed, it is first saved as the account's last completed swap.
 */
import { useEffect } from "react";
import { useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import {
  useActiveSwapIds,
  useLastCompletedSwapId,
  useOtherAssetsStore,
} from "@/user/otherAssets/useOtherAssetsStore";
import { isThorchainBannerId, parseThorchainBannerId } from "../../relay/bannerIds";
import { SWAP_BANNER_POLL_MS } from "../../relay/orderQueries";
import { isThorchainTerminalStatus, THORCHAIN_COMPLETED_STATUSES } from "../relay/thorchainOrder";
import {
  hasThorchainOrderOwner,
  ownedThorchainSwapIds,
  thorchainSwapIdBelongsToAccount,
} from "../relay/thorchainOwner";
import { useThorchainOrder } from "../relay/thorchainQueries";
import { useThorchainOrderCacheStore } from "../relay/useThorchainOrderCacheStore";
import { useThorchainSigner } from "../relay/useThorchainSigner";
import { useSyncTokenLeg } from "../tokenLeg/syncTokenLeg";
import { dismissThorchainBanner } from "./listThorchainOrder";
import { useThorchainOwner } from "./useThorchainOwner";

const useBannerOrder = (networkMode: string, swapId: string | undefined) => {
  const { signer } = useThorchainSigner();
  const orderId = parseThorchainBannerId(swapId);
  const { order } = useThorchainOrder(networkMode, orderId, signer, {
    pollMs: SWAP_BANNER_POLL_MS,
    withoutClock: true,
  });
  return order;
};

/** The account's swaps, without the Thorchain orders of other accounts. Those are also removed from the saved lists. */
export function useAccountScopedThorchainBanners(accountName: string) {
  const networkMode = useCurrentAccountNetworkMode();
  const owner = useThorchainOwner();
  const orders = useThorchainOrderCacheStore((state) => state.orders);
  const listed = useActiveSwapIds(accountName, networkMode);
  const lastCompleted = useLastCompletedSwapId(accountName, networkMode);
  const activeSwapIds = ownedThorchainSwapIds(listed, orders, networkMode, owner);
  const isOwn = thorchainSwapIdBelongsToAccount(lastCompleted, orders, networkMode, owner);

  useEffect(() => {
    // Until the account and its identifying addresses are known, nothing can be told apart as
    // foreign, so the saved lists are left alone.
    if (!accountName || !hasThorchainOrderOwner(owner)) return;
    const store = useOtherAssetsStore.getState();
    // Computed again from the effect's own dependencies, so that `activeSwapIds` from the render
    // doesn't have to be one of them.
    const own = ownedThorchainSwapIds(listed, orders, networkMode, owner);
    for (const id of listed) {
      if (!own.includes(id)) store.removeActiveSwapId(accountName, networkMode, id);
    }
    // `isOwn` alone isn't enough to clear the id: the banner check keeps a completed swap of
    // another kind saved.
    if (lastCompleted && isThorchainBannerId(lastCompleted) && !isOwn) {
      store.setLastCompletedSwapId(accountName, networkMode, "");
    }
  }, [accountName, networkMode, owner, orders, listed, lastCompleted, isOwn]);

  return { activeSwapIds, completedSwapId: isOwn ? lastCompleted : undefined };
}

/** Tracks a running order, and removes it from the account's active swaps when it ends. */
export function useActiveThorchainWatch(accountName: string, swapId: string) {
  const networkMode = useCurrentAccountNetworkMode();
  const order = useBannerOrder(networkMode, swapId);
  useSyncTokenLeg(order);
  const status = order?.status;
  // While the order hasn't loaded, its status is undefined. That counts as still running, so the
  // swap stays listed.
  const isTerminal = status !== undefined && isThorchainTerminalStatus(status);
  useEffect(() => {
    if (!isTerminal || !accountName) return;
    const { removeActiveSwapId, setLastCompletedSwapId } = useOtherAssetsStore.getState();
    // An order that ended in any other way just leaves the active list, without replacing the last
    // completed swap.
    if (THORCHAIN_COMPLETED_STATUSES.has(status)) {
      setLastCompletedSwapId(accountName, networkMode, swapId);
    }
    removeActiveSwapId(accountName, networkMode, swapId);
  }, [accountName, networkMode, swapId, status, isTerminal]);
  return {
    order,
    isTerminal,
    dismissActive: () => {
      dismissThorchainBanner(swapId);
      useOtherAssetsStore.getState().removeActiveSwapId(accountName, networkMode, swapId);
    },
  };
}

/**
 * Unlike the active watch, this one doesn't write to the store when the status changes. The saved
 * id stays until the user dismisses it or the account scoping above clears it.
 */
export function useCompletedThorchainWatch(accountName: string, swapId: string) {
  const networkMode = useCurrentAccountNetworkMode();
  const order = useBannerOrder(networkMode, swapId);
  return {
    order,
    dismissCompleted: () =>
      useOtherAssetsStore.getState().setLastCompletedSwapId(accountName, networkMode, ""),
  };
}
