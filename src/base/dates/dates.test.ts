/*
 * Checks the texts for dates, transaction times and countdowns against fixed inputs. Dates are
 * mostly built from local parts, as the formatters use the device's time zone, so the expected
 * texts hold on any machine. The countdown cases replace the clock with a fixed time.
 */
import { formatCountDown, getCountdown } from "./countdown";
import { formatDate } from "./formatDate";
import { formatTxDateTime, toDate } from "./txDateTime";

// "sv" has no locale here and falls back to the default language. "toString" must do the same,
// although every object inherits a property of that name.
test.each([
  ["en-US", undefined, "Mar 07, 2025"],
  ["fr", undefined, "07 mars, 2025"],
  ["id", undefined, "07 Maret, 2025"],
  ["zh-CN", undefined, "2025 年 03 月 07 日"],
  ["zh-HK", undefined, "07 三月, 2025"],
  ["ko", undefined, "2025년 03월 07일"],
  ["sv", undefined, "Mar 07, 2025"],
  ["toString", undefined, "Mar 07, 2025"],
  ["es", "dd MMM yyyy HH:mm", "07 mar 2025 14:05"],
])("a date is formatted for the language %s", (lng, formatTemplate, text) => {
  const date = new Date(2025, 2, 7, 14, 5);
  expect(formatDate({ date, lng, formatTemplate })).toBe(text);
  expect(formatDate({ date: date.getTime(), lng, formatTemplate })).toBe(text);
});

test.each([
  ["en-US", "Mar 05, 2025 14:07"],
  ["sv", "Mar 05, 2025 14:07"],
  ["de", "05 März 2025 14:07"],
  ["zh-HK", "2025 年 03 月 05 日 14:07"],
  ["ko", "2025년 03월 05일 14:07"],
])("a transaction's time is formatted for the language %s", (lng, text) => {
  expect(formatTxDateTime({ date: new Date(2025, 2, 5, 14, 7), lng })).toBe(text);
});

// The limit is 1e11: one less is still multiplied by 1000, while 1e11 itself is kept. The sign is
// ignored for this, so "-1" is one second before 1970.
test.each([
  ["seconds", 1.7e9, 1.7e12],
  ["milliseconds", 1.7e12, 1.7e12],
  ["the highest number of seconds", 1e11 - 1, 1e14 - 1000],
  ["the lowest number of milliseconds", 1e11, 1e11],
  ["digits with spaces around them", " 1700000000 ", 1.7e12],
  ["a time before 1970", "-1", -1000],
  ["a date string", "2025-03-05T14:07:00Z", Date.UTC(2025, 2, 5, 14, 7)],
  ["undefined", undefined, undefined],
  ["0", 0, undefined],
  ["a blank string", "  ", undefined],
  ["words", "soon", undefined],
  ["NaN", NaN, undefined],
])(
  "a transaction's time is parsed, or shown as a dash if it's missing or invalid: %s",
  (_, given, time) => {
    expect(toDate(given)?.getTime()).toBe(time);
    if (time === undefined) expect(formatTxDateTime({ date: given, lng: "en-US" })).toBe("-");
  },
);

test("an invalid date becomes an empty string", () => {
  expect(formatDate({ date: NaN, lng: "en-US" })).toBe("");
});

test("countdowns show hours, minutes, and seconds, and end at zero", () => {
  expect(formatCountDown(0, 1, 0)).toBe("00:00:59");
  expect(formatCountDown(1, 0, 0)).toBe("00:59:59");
  jest.spyOn(Date, "now").mockReturnValue(1_000_000);
  // 3,725.9 seconds are rounded down to 3,725, which is 1 hour, 2 minutes and 5 seconds. Hours
  // aren't wrapped into days, so the next case reaches 100.
  expect(getCountdown(1_000_000 + 3_725_900)).toBe("01:02:05");
  expect(getCountdown(new Date(1_000_000 + 360_000_000))).toBe("100:00:00");
  expect(getCountdown(999_000)).toBe("00:00:00");
  expect(getCountdown(NaN)).toBe("00:00:00");
});
