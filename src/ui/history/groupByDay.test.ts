import { groupByDay } from "./groupByDay";

const timeAt = (day: number, hour: number) => new Date(2025, 2, day, hour).getTime();

test("rows are grouped by day, whether their times are in milliseconds, in seconds, or missing", () => {
  const rows: [string, number | undefined][] = [
    ["a", timeAt(5, 23)],
    ["b", timeAt(4, 1)],
    ["c", timeAt(5, 0) / 1000],
    ["d", undefined],
    ["e", 0],
    // The same ID again, as when one payment moves two tokens.
    ["a", undefined],
  ];
  const entries = groupByDay(rows, {
    keyOf: ([id]) => id,
    timeOf: ([, time]) => time,
    language: "en-US",
    recent: "Recent",
  });
  expect(entries.map((entry) => (entry.kind === "day" ? entry.title : entry.key))).toEqual([
    "Mar 05, 2025",
    "a",
    "c",
    "Mar 04, 2025",
    "b",
    "Recent",
    "d",
    "e",
    "a 1",
  ]);
});
