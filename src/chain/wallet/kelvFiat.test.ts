import { kelvFiat, unitPriceText } from "./kelvFiat";

test.each([
  ["0.125", "10000000000", "125.00"],
  ["0.125", "10385370000", "129.8171"],
  ["1", "99999999999999", "9,999,999.9999"],
  ["1", "123000000000000", "12 m"],
  ["0.125", undefined, "0.00"],
  ["0", "10000000", undefined],
  [undefined, "10000000", undefined],
])("at a price of %s, %s sub-units are worth %s", (price, amount, worth) => {
  expect(kelvFiat(price, amount)).toBe(worth);
});

test("the price of one KELV is rounded to four decimals", () => {
  expect([unitPriceText("0.01235"), unitPriceText("2"), unitPriceText("")]).toEqual([
    "$0.0124",
    "$2.0000",
    undefined,
  ]);
});
