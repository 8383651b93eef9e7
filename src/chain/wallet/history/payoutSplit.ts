// One transfer may pay out several of the user's swaps. Histories then show a row for each. Only a higher layer knows
// the swaps: it fetches them while a history is visible, and provides the function that splits the rows.
import { useEffect, useMemo } from "react";
import { create } from "zustand";
import { useIsInUse } from "@/ui/navigation/screenUse";
import type { MainChainHistoryRow } from "./historyRow";

type Rows = readonly MainChainHistoryRow[];
/** Returns the same list if there's nothing to split. */
type SplitRows = (rows: Rows) => Rows;

type PayoutSplit = {
  split: SplitRows | undefined;
  /** How many histories are visible. */
  inSight: number;
};

export const usePayoutSplitStore = create<PayoutSplit>()(() => ({ split: undefined, inSight: 0 }));

const countInSight = (by: 1 | -1) =>
  usePayoutSplitStore.setState(({ inSight }) => ({ inSight: inSight + by }));

/** Returns the rows unchanged until the swaps are known. */
export function useSplitRows(rows: Rows): Rows {
  const isInUse = useIsInUse();
  useEffect(() => {
    if (!isInUse) return undefined;
    countInSight(1);
    return () => countInSight(-1);
  }, [isInUse]);
  const split = usePayoutSplitStore((state) => state.split);
  return useMemo(() => split?.(rows) ?? rows, [split, rows]);
}
