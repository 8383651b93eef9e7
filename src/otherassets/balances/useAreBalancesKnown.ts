import { useCallback } from "react";
import { create } from "zustand";
import { entryOf } from "@/base/collections/entriesByName";
import type { OtherAssetsAssetId } from "@/base/config/otherAssets";
import type { OtherAssetsAccount } from "@/user/otherAssets/otherAssetsAccount";
import { otherAssetsAccountOf, useOtherAssetsStore } from "@/user/otherAssets/useOtherAssetsStore";
import type { HistoryOwner } from "../history/historyTargets";

/** Which balances have been read since the app has started; the owner's key alone stands for the sum of all. */
const useLoadedBalancesStore = create<{ keys: readonly string[] }>(() => ({ keys: [] }));

const ownerKey = ({ accountName, networkMode }: HistoryOwner) => `${networkMode}|${accountName}|`;

export function markBalancesRead(owner: HistoryOwner, ids: readonly OtherAssetsAssetId[]): void {
  const read = ids.map((id) => ownerKey(owner) + id);
  const { keys } = useLoadedBalancesStore.getState();
  if (read.every((key) => keys.includes(key))) return;
  useLoadedBalancesStore.setState({ keys: [...new Set([...keys, ...read])] });
}

/** Ends the wait for the sum of all balances, unless nobody has answered. */
export function markTotalRead(owner: HistoryOwner): void {
  const key = ownerKey(owner);
  const { keys } = useLoadedBalancesStore.getState();
  if (!keys.includes(key) && keys.some((one) => one.startsWith(key))) {
    useLoadedBalancesStore.setState({ keys: [...keys, key] });
  }
}

/** Before the first answer: what the account holds then is all that it had the last time. */
export function markSavedTotalKnown(owner: HistoryOwner): void {
  const key = ownerKey(owner);
  const { keys } = useLoadedBalancesStore.getState();
  const isFirst = !keys.some((one) => one.startsWith(key));
  if (isFirst && hasBalance(otherAssetsAccountOf(owner.accountName))) {
    useLoadedBalancesStore.setState({ keys: [...keys, key] });
  }
}

/** Another account may take the name, with wallets that nobody has read yet. */
export const forgetBalancesRead = (accountName: string): void =>
  useLoadedBalancesStore.setState(({ keys }) => ({
    keys: keys.filter((key) => !key.includes(`|${accountName}|`)),
  }));

const hasBalance = (account: OtherAssetsAccount | undefined, id?: OtherAssetsAssetId) =>
  Object.values(account?.networks ?? {}).some(({ assets }) =>
    Object.entries(assets).some(
      ([held, { balance }]) => balance !== "0" && (id === undefined || held === id),
    ),
  );

/**
 * Of one asset, or of any. New wallets hold "0" until somebody has asked: said too early, it would tell their owner
 * that the money is gone.
 */
export function useAreBalancesKnown(owner: HistoryOwner, id?: OtherAssetsAssetId): boolean {
  const key = ownerKey(owner);
  const isRead = useLoadedBalancesStore(({ keys }) =>
    id === undefined ? keys.some((one) => one.startsWith(key)) : keys.includes(key + id),
  );
  const hasSome = useOtherAssetsStore(({ accounts }) =>
    hasBalance(entryOf(accounts, owner.accountName), id),
  );
  return isRead || hasSome;
}

/** Of all together: as long as some are missing, their sum would be too low. */
export function useIsTotalKnown(owner: HistoryOwner): boolean {
  const key = ownerKey(owner);
  const isRead = useLoadedBalancesStore(({ keys }) => keys.includes(key));
  const hasStarted = useLoadedBalancesStore(({ keys }) => keys.some((one) => one.startsWith(key)));
  const hasSome = useOtherAssetsStore(({ accounts }) =>
    hasBalance(entryOf(accounts, owner.accountName)),
  );
  return isRead || (hasSome && !hasStarted);
}

/** The same of any asset that is named later. */
export function useIsBalanceKnown(owner: HistoryOwner): (id: OtherAssetsAssetId) => boolean {
  const key = ownerKey(owner);
  const keys = useLoadedBalancesStore((state) => state.keys);
  const account = useOtherAssetsStore(({ accounts }) => entryOf(accounts, owner.accountName));
  return useCallback(
    (id) => keys.includes(key + id) || hasBalance(account, id),
    [key, keys, account],
  );
}
