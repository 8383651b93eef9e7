import { useCallback } from "react";
import { create } from "zustand";
import { entryOf } from "@/base/collections/entriesByName";
import type { OtherAssetsAssetId } from "@/base/config/otherAssets";
import type { OtherAssetsAccount } from "@/user/otherAssets/otherAssetsAccount";
import { useOtherAssetsStore } from "@/user/otherAssets/useOtherAssetsStore";
import type { HistoryOwner } from "../history/historyTargets";

/** Which balances have been read since the app has started. */
const useReadBalances = create<{ keys: readonly string[] }>(() => ({ keys: [] }));

const ownerKey = ({ accountName, networkMode }: HistoryOwner) => `${networkMode}|${accountName}|`;

export function markBalancesRead(owner: HistoryOwner, ids: readonly OtherAssetsAssetId[]): void {
  const read = ids.map((id) => ownerKey(owner) + id);
  const { keys } = useReadBalances.getState();
  if (read.every((key) => keys.includes(key))) return;
  useReadBalances.setState({ keys: [...new Set([...keys, ...read])] });
}

const isHeld = (account: OtherAssetsAccount | undefined, id?: OtherAssetsAssetId) =>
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
  const isRead = useReadBalances(({ keys }) =>
    id === undefined ? keys.some((one) => one.startsWith(key)) : keys.includes(key + id),
  );
  const hasSome = useOtherAssetsStore(({ accounts }) =>
    isHeld(entryOf(accounts, owner.accountName), id),
  );
  return isRead || hasSome;
}

/** The same of any asset that is named later. */
export function useIsBalanceKnown(owner: HistoryOwner): (id: OtherAssetsAssetId) => boolean {
  const key = ownerKey(owner);
  const keys = useReadBalances((state) => state.keys);
  const account = useOtherAssetsStore(({ accounts }) => entryOf(accounts, owner.accountName));
  return useCallback((id) => keys.includes(key + id) || isHeld(account, id), [key, keys, account]);
}
