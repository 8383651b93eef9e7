import { useCallback } from "react";
import { create } from "zustand";
import { entryOf } from "@/base/collections/entriesByName";
import type { OtherAssetsAssetId } from "@/base/config/otherAssets";
import type { OtherAssetsAccount } from "@/user/otherAssets/otherAssetsAccount";
import { otherAssetsAccountOf, useOtherAssetsStore } from "@/user/otherAssets/useOtherAssetsStore";
import type { HistoryOwner } from "../history/historyTargets";

/** Which balances have been loaded since the app started. The owner's key without an asset ID stands for the total. */
const useLoadedBalancesStore = create<{ keys: readonly string[] }>(() => ({ keys: [] }));

const ownerKey = ({ accountName, networkMode }: HistoryOwner) => `${networkMode}|${accountName}|`;

export function markBalancesRead(owner: HistoryOwner, ids: readonly OtherAssetsAssetId[]): void {
  const read = ids.map((id) => ownerKey(owner) + id);
  const { keys } = useLoadedBalancesStore.getState();
  if (read.every((key) => keys.includes(key))) return;
  useLoadedBalancesStore.setState({ keys: [...new Set([...keys, ...read])] });
}

/** Marks the total as known, unless no balance at all could be loaded. */
export function markTotalRead(owner: HistoryOwner): void {
  const key = ownerKey(owner);
  const { keys } = useLoadedBalancesStore.getState();
  if (!keys.includes(key) && keys.some((one) => one.startsWith(key))) {
    useLoadedBalancesStore.setState({ keys: [...keys, key] });
  }
}

/**
 * Marks the total as known if the account has balances from an earlier session. Does nothing once a balance has been
 * loaded in this session, since the others may still be missing.
 */
export function markSavedTotalKnown(owner: HistoryOwner): void {
  const key = ownerKey(owner);
  const { keys } = useLoadedBalancesStore.getState();
  const isFirst = !keys.some((one) => one.startsWith(key));
  if (isFirst && hasBalance(otherAssetsAccountOf(owner.accountName))) {
    useLoadedBalancesStore.setState({ keys: [...keys, key] });
  }
}

/**
 * Call this when an account is deleted. Another account may take its name, and that one's balances haven't been loaded
 * yet.
 */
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
 * Whether the balance of one asset, or of any asset at all, is known. New wallets have a balance of "0" until it's
 * loaded, and showing that too early would make users think their money is gone.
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

/** Whether the total of all balances is known. While some are missing, the total would be too low. */
export function useIsTotalKnown(owner: HistoryOwner): boolean {
  const key = ownerKey(owner);
  const isRead = useLoadedBalancesStore(({ keys }) => keys.includes(key));
  const hasStarted = useLoadedBalancesStore(({ keys }) => keys.some((one) => one.startsWith(key)));
  const hasSome = useOtherAssetsStore(({ accounts }) =>
    hasBalance(entryOf(accounts, owner.accountName)),
  );
  return isRead || (hasSome && !hasStarted);
}

/** Like `useAreBalancesKnown`, but returns a function that can check any asset. */
export function useIsBalanceKnown(owner: HistoryOwner): (id: OtherAssetsAssetId) => boolean {
  const key = ownerKey(owner);
  const keys = useLoadedBalancesStore((state) => state.keys);
  const account = useOtherAssetsStore(({ accounts }) => entryOf(accounts, owner.accountName));
  return useCallback(
    (id) => keys.includes(key + id) || hasBalance(account, id),
    [key, keys, account],
  );
}
