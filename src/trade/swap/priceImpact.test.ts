/*
 * Checks which quotes cause a price impact warning and what it says, then the percent text and the
 * error codes for amounts that can't be quoted. The warning tests share an out-of-range quote and
 * override a member or two.
 */
import {
  formatThorchainPriceImpactPercent,
  isThorchainQuoteRangeError,
  readThorchainPriceImpactWarning,
} from "./priceImpact";

/**
 * 500 is below the minimum of 1,000,000, which is 1 coin at 6 decimals.
 */
const quote = {
  amount_in: "500",
  recommended_min_amount_in: "1000000",
  recommended_max_amount_in: 5_000_000,
  recommended_decimals: 6,
  price_impact_bps: 350,
};
const warningOf = (members: object) =>
  readThorchainPriceImpactWarning({ ...quote, ...members }, "USDT");

test("an amount outside the recommended range causes a warning that shows the range in coins, not base units", () => {
  expect(warningOf({})).toEqual({ percent: "3.5", min: "1", max: "5", symbol: "USDT" });
  expect(warningOf({ amount_in: "5000001", price_impact_bps: undefined })?.percent).toBe("0");
  expect(warningOf({ recommended_decimals: "0" })?.max).toBe("5,000,000");
});

// Both limits belong to the range. A lower limit of 0 counts as none, so even 9,000,000 causes no
// warning. Leading zeros are fine in amounts, but not in decimals.
test.each([
  ["at the lower limit", { amount_in: "0001000000" }],
  ["at the upper limit", { amount_in: "5000000" }],
  ["if the amount has a decimal point", { amount_in: "5.0" }],
  ["if the amount is too large to be an exact number", { amount_in: 2 ** 53 }],
  ["without a lower limit", { recommended_min_amount_in: 0, amount_in: "9000000" }],
  ["with more decimals than any coin has", { recommended_decimals: 37 }],
  ["if the decimals have a leading zero", { recommended_decimals: "06" }],
])("there's no warning %s", (_, members) => {
  expect(warningOf(members)).toBeUndefined();
});

test("basis points become percent", () => {
  expect([250, "250", 5, 12.5, 0].map(formatThorchainPriceImpactPercent)).toEqual([
    "2.5",
    "2.5",
    "0.05",
    "0.125",
    "0",
  ]);
  // An empty string must not pass as 0, which `Number("")` would return.
  expect(["", "much", -20, undefined].map(formatThorchainPriceImpactPercent)).toEqual(
    Array(4).fill(undefined),
  );
});

test("an amount that's out of range is recognized by the relay's error code", () => {
  expect(isThorchainQuoteRangeError("amount_above_minimum")).toBe(true);
  expect(["amount_below_fee", "", undefined].some(isThorchainQuoteRangeError)).toBe(false);
});
