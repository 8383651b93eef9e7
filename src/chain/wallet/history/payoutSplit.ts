// One transfer may pay several orders of the user; his histories then show a row for each. Who knows the orders lies
// above the wallet: it hands in how rows are split, and reads the orders while a history is in sight.
import { useEffect, useMemo } from "react";
import { create } from "zustand";
import { useIsInUse } from "@/ui/navigation/screenUse";
import type { MainChainHistoryRow } from "./historyRow";

type Rows = readonly MainChainHistoryRow[];
/** Gives the same list back when there is nothing to split. */
type SplitRows = (rows: Rows) => Rows;

type PayoutSplit = {
  split: SplitRows | undefined;
  /** Histories that are in sight. */
  inSight: number;
};

export const usePayoutSplitStore = create<PayoutSplit>()(() => ({ split: undefined, inSight: 0 }));

const countInSight = (by: 1 | -1) =>
  usePayoutSplitStore.setState(({ inSight }) => ({ inSight: inSight + by }));

/** Unsplit until the orders are known. */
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
