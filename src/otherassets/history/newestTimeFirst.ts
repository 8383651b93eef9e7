import type { OtherAssetsHistoryRow } from "../chains/historyRow";

/** Rows without a time come last. */
export function newestTimeFirst(rows: readonly OtherAssetsHistoryRow[]): OtherAssetsHistoryRow[] {
  const timed = rows.map((row) => ({ row, time: Date.parse(row.blockTimestamp ?? "") || 0 }));
  return timed.sort((a, b) => b.time - a.time).map(({ row }) => row);
}
