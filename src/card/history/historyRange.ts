// Ranges of whole days by the device's own calendar. A day is a string like "2025-03-05", so days can be compared as
// strings. An empty string means no day.
import { addDays } from "date-fns/addDays";
import { eachDayOfInterval } from "date-fns/eachDayOfInterval";
import { format } from "date-fns/format";

export type Day = string;
/** Times in UTC. A missing bound means no limit. */
export type BrelHistoryRange = { from?: string; to?: string };

export const FIRST_DAY: Day = "2025-01-01";

/** Midnight in the device's time zone. */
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

/** The new range after the user presses a day. */
export const brelPickRangeDay = (from: Day, to: Day, pressed: Day): [Day, Day] =>
  from && !to && pressed >= from ? [from, pressed] : [pressed, ""];

export type RangeMark<DayStyle> = DayStyle & { startingDay?: boolean; endingDay?: boolean };

/** How the calendar marks each day of the range. */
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
