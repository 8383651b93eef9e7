// A range of whole days of the device's own calendar. A day is a text like "2025-03-05", an empty one is none: so days
// are in order as texts.
import { addDays } from "date-fns/addDays";
import { eachDayOfInterval } from "date-fns/eachDayOfInterval";
import { format } from "date-fns/format";

export type Day = string;
/** Times in UTC; a missing bound is open. */
export type BrelHistoryRange = { from?: string; to?: string };

export const FIRST_DAY: Day = "2025-01-01";

/** Midnight where the device is. */
export const startOf = (day: Day): Date => new Date(`${day}T00:00:00`);
export const dayOf = (date: Date): Day => format(date, "yyyy-MM-dd");

export const inOrder = (from: Day, to: Day): [Day, Day] =>
  from && to && from > to ? [to, from] : [from, to];

export function brelHistoryRange(fromDay: Day, toDay: Day): BrelHistoryRange {
  const [from, to] = inOrder(fromDay, toDay);
  const range: BrelHistoryRange = {};
  if (from) range.from = startOf(from).toISOString();
  if (to) {
    const end = new Date(startOf(dayOf(addDays(startOf(to), 1))).getTime() - 1);
    // The service counts in microseconds.
    range.to = end.toISOString().replace("Z", "999Z");
  }
  return range;
}

export function inBrelHistoryRange(time: string, { from, to }: BrelHistoryRange): boolean {
  const at = Date.parse(time);
  return (!from || at >= Date.parse(from)) && (!to || at <= Date.parse(to));
}

/** The next choice after a press on a day. */
export const brelPickRangeDay = (from: Day, to: Day, pressed: Day): [Day, Day] =>
  from && !to && pressed >= from ? [from, pressed] : [pressed, ""];

export type RangeMark<DayStyle> = DayStyle & { startingDay?: boolean; endingDay?: boolean };

/** How each day of the choice looks. */
export function brelRangeMarks<DayStyle extends object>(
  from: Day,
  to: Day,
  edge: DayStyle,
  middle: DayStyle,
): Partial<Record<Day, RangeMark<DayStyle>>> {
  if (!from) return {};
  const days = eachDayOfInterval({ start: startOf(from), end: startOf(to || from) }).map(dayOf);
  const last = days.length - 1;
  return Object.fromEntries(
    days.map((day, index) => [
      day,
      {
        ...(index === 0 || index === last ? edge : middle),
        ...(index === 0 && { startingDay: true }),
        ...(index === last && { endingDay: true }),
      },
    ]),
  );
}
