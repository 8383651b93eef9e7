import { formatDate } from "@/base/dates/formatDate";
import { toDate } from "@/base/dates/txDateTime";

/** What a history list draws, in order: the heading of a day, then its rows. */
export type HistoryEntry<Row> =
  | { kind: "day"; key: string; title: string }
  | { kind: "row"; key: string; row: Row };

type Options<Row> = {
  keyOf: (row: Row) => string;
  timeOf: (row: Row) => number | string | undefined;
  language: string;
  /** Heads the rows without a time. */
  recent: string;
};

/**
 * A day stands where its first row does, and takes in its later rows, wherever they come. Days are told apart by
 * their local date, so that only one row of each has to be written out.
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
  /** Of two rows with one key React would leave one on the screen for good. */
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
