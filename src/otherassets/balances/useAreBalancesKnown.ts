import { create } from "zustand";
import { entryOf } from "@/base/collections/entriesByName";
import { useOtherAssetsStore } from "@/user/otherAssets/useOtherAssetsStore";
import type { HistoryOwner } from "../history/historyTargets";

/** Whose balances have been read since the app has started. */
const useReadOwners = create<{ owners: readonly string[] }>(() => ({ owners: [] }));

const keyOf = ({ accountName, networkMode }: HistoryOwner) => `${networkMode}|${accountName}`;

export const markBalancesRead = (owner: HistoryOwner): void =>
  useReadOwners.setState(({ owners }) => {
    const key = keyOf(owner);
    return { owners: owners.includes(key) ? owners : [...owners, key] };
  });

/** False for wallets of which only nothing is known: "0" would tell their owner that the money is gone. */
export function useAreBalancesKnown(owner: HistoryOwner): boolean {
  const isRead = useReadOwners(({ owners }) => owners.includes(keyOf(owner)));
  const hasSome = useOtherAssetsStore(({ accounts }) =>
    Object.values(entryOf(accounts, owner.accountName)?.networks ?? {}).some(({ assets }) =>
      Object.values(assets).some(({ balance }) => balance !== "0"),
    ),
  );
  return isRead || hasSome;
}
