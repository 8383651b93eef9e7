/*
 * Pins the date texts of several languages and the countdown texts, including what comes out for a
 * time that is no valid number.
 */
import { formatCountDown, getCountdown } from "./countdown";
import { formatDate } from "./formatDate";

// `sv` and `toString` both expect the English text: a language without a format of its own falls
// back, and so does a name that every plain object inherits.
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
])("a date in %s", (lng, formatTemplate, text) => {
  // Months count from 0, so 2 is March.
  const date = new Date(2025, 2, 7, 14, 5);
  expect(formatDate({ date, lng, formatTemplate })).toBe(text);
  expect(formatDate({ date: date.getTime(), lng, formatTemplate })).toBe(text);
});

test("a service's broken date leaves a gap, not a broken screen", () => {
  expect(formatDate({ date: NaN, lng: "en-US" })).toBe("");
});

test("countdowns", () => {
  expect(formatCountDown(0, 1, 0)).toBe("00:00:59");
  expect(formatCountDown(1, 0, 0)).toBe("00:59:59");
  jest.spyOn(Date, "now").mockReturnValue(1_000_000);
  // 3,725,900 ms are 1 h, 2 min and 5.9 s; the started second is cut off, not rounded.
  expect(getCountdown(1_000_000 + 3_725_900)).toBe("01:02:05");
  // Hours don't turn into days: 360,000,000 ms stay 100 hours.
  expect(getCountdown(new Date(1_000_000 + 360_000_000))).toBe("100:00:00");
  expect(getCountdown(999_000)).toBe("00:00:00");
  expect(getCountdown(NaN)).toBe("00:00:00");
});
