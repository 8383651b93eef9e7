import { formatDate } from "@/base/dates/formatDate";
import { toDate } from "@/base/dates/txDateTime";

/** What a history list renders, in order: the heading of a day, then its rows. */
export type HistoryEntry<Row> =
  | { kind: "day"; key: string; title: string }
  | { kind: "row"; key: string; row: Row };

type Options<Row> = {
  keyOf: (row: Row) => string;
  timeOf: (row: Row) => number | string | undefined;
  language: string;
  /** The heading for rows without a time. */
  recent: string;
};

/**
 * Each day appears once, where its first row is, even if other rows of that day come later in the list. Rows are
 * grouped by local midnight, so that only one date per day has to be formatted.
 */
export function groupByDay<Row>(
  rows: readonly Row[],
  { keyOf, timeOf, language, recent }: Options<Row>,
): HistoryEntry<Row>[] {
  const days = new Map<number | undefined, Row[]>();
  for (const row of rows) {
    const midnight = toDate(timeOf(row))?.setHours(0, 0, 0, 0);
    const day = days.get(midnight);
    if (day) day.push(row);
    else days.set(midnight, [row]);
  }
  const timesSeen = new Map<string, number>();
  /** If two rows had the same key, React could leave one of them on the screen for good. */
  const ownKeyOf = (row: Row): string => {
    const key = keyOf(row);
    const times = timesSeen.get(key) ?? 0;
    timesSeen.set(key, times + 1);
    return times === 0 ? key : `${key} ${times}`;
  };
  return [...days].flatMap(([midnight, rowsOfDay]): HistoryEntry<Row>[] => {
    const title = midnight !== undefined ? formatDate({ date: midnight, lng: language }) : recent;
    return [
      { kind: "day", key: `day ${midnight}`, title },
      ...rowsOfDay.map((row) => ({ kind: "row" as const, key: ownKeyOf(row), row })),
    ];
  });
}
