// Adds running Thorchain orders to the account's active swaps, so that their banners show.
import { replaceEqualDeep } from "@tanstack/react-query";
import { entryOf } from "@/base/collections/entriesByName";
import { valueIn } from "@/user/otherAssets/byAccountAndMode";
import {
  LOCAL_SWAP_ORDER_LIMIT,
  useOtherAssetsStore,
} from "@/user/otherAssets/useOtherAssetsStore";
import {
  isThorchainBannerId,
  thorchainBannerId,
  thorchainBannerMetadata,
} from "../../relay/bannerIds";
import {
  isThorchainInProgress,
  thorchainCoinSymbol,
  thorchainCreatedAtMs,
  type ThorchainOrder,
} from "../relay/thorchainOrder";
import { thorchainOrderBelongsToAccount, type ThorchainOrderOwner } from "../relay/thorchainOwner";
import { cachedThorchainOrder } from "../relay/useThorchainOrderCacheStore";

/** Banners that the user has dismissed since the app started. */
const dismissed = new Set<string>();

export const dismissThorchainBanner = (bannerId: string): void => void dismissed.add(bannerId);

type ListedFor = {
  accountName: string;
  networkMode: string;
  token: { identifier: string; symbol: string };
};

/** If the order is already listed, only its metadata is updated. */
function addToActiveSwaps(
  order: ThorchainOrder,
  { accountName, networkMode, token }: ListedFor,
): void {
  const id = thorchainBannerId(order.id);
  const store = useOtherAssetsStore.getState();
  store.addActiveSwapId(accountName, networkMode, id);
  const known = entryOf(store.swapMetadataBySwapId, id);
  const metadata = thorchainBannerMetadata({
    kind: order.kind,
    coinSymbol: thorchainCoinSymbol(order),
    coinChain: order.coin_chain,
    nvtIdentifier: token.identifier,
    nvtSymbol: token.symbol,
    accountName,
    networkMode,
    useNvtGas: known?.useNvtGas,
  });
  if (replaceEqualDeep(known, metadata) !== known) store.setSwapMetadata(id, metadata);
}

/** Also brings back a dismissed banner, since a user who opens an order wants to see its progress. */
export function listOpenedThorchainOrder(order: ThorchainOrder, about: ListedFor): void {
  if (!about.accountName || !isThorchainInProgress(order.status)) return;
  dismissed.delete(thorchainBannerId(order.id));
  addToActiveSwaps(order, about);
}

/**
 * Lists only the newest orders, as many as the other swaps leave room for. Otherwise, the orders would push each other
 * off the list on every poll.
 */
export function listRunningThorchainOrders(
  orders: readonly ThorchainOrder[],
  owner: ThorchainOrderOwner,
  about: ListedFor,
): void {
  // The list may be older than the cached order.
  const isRunning = ({ id, status }: ThorchainOrder) =>
    [status, cachedThorchainOrder(about.networkMode, id)?.status ?? status].every(
      isThorchainInProgress,
    );
  const { activeSwapIdsByAccount } = useOtherAssetsStore.getState();
  const others = (
    valueIn(activeSwapIdsByAccount, about.accountName, about.networkMode) ?? []
  ).filter((id) => !isThorchainBannerId(id));
  const running = orders
    .filter((order) => isRunning(order) && thorchainOrderBelongsToAccount(order, owner))
    .sort((one, other) => thorchainCreatedAtMs(other) - thorchainCreatedAtMs(one))
    .slice(0, Math.max(0, LOCAL_SWAP_ORDER_LIMIT - others.length))
    .reverse();
  for (const order of running) {
    if (!dismissed.has(thorchainBannerId(order.id))) addToActiveSwaps(order, about);
  }
}
