/*
 * Pins down the exact strings that the decimal, formatting and sub-unit helpers return, so
 * separators, trailing zeros and signs count as part of the result. Rounding and formatting are
 * covered by one table, parsing and conversion by separate tests. The expected values imply ten
 * million sub-units to a coin.
 */
import { bn, ceil, floor, pow10, type DecimalInput } from "./decimal";
import {
  amountFormatted,
  formatAssetListBalanceDisplay,
  formatBalanceDisplay,
  formatNumber,
} from "./formatNumber";
import {
  convertDecimalStringToKelv,
  formatKelv,
  formatOverviewBalance,
  isValidGasFee,
  toCoins,
  toSubUnits,
} from "./kelv";

test("decimals stay exact, and a string that isn't a decimal number never becomes an amount", () => {
  expect(bn("0.1").plus("0.2").toFixed()).toBe("0.3");
  // This is 2^53 + 1, which a `number` can't hold, so it's passed as a string.
  expect(bn("9007199254740993").times(pow10(18)).toFixed()).toBe(
    `9007199254740993${"0".repeat(18)}`,
  );
  expect(bn(2).div(3).toFixed()).toBe("0.66666666666666666667");
  expect(bn("1e-7").toFixed()).toBe("0.0000001");
  expect([bn(""), bn(null), bn(undefined), bn(-0)].map(String)).toEqual(["0", "0", "0", "0"]);
  // "1e999999999" passes the pattern in `bn` but exceeds its exponent range and becomes Infinity.
  // The others fail the pattern and become NaN.
  for (const text of ["0x10", "1_000", "1,5", "1.2.3", "ten", "Infinity", " ", "1e999999999"]) {
    expect([text, bn(text).isFinite()]).toEqual([text, false]);
  }
});

// Each row is a function, its arguments and the result. For 999,999,999 the overview first picks M
// and rounds 999.999999 to 1000, then moves on to "1 B". Rounding "-0.00001" up gives a zero that
// must not keep its minus sign.
test.each<[(...value: never[]) => string, DecimalInput[], string]>([
  [floor, [1.239, 2], "1.23"],
  [floor, ["-1.231"], "-1.24"],
  [floor, [undefined], "0.00"],
  [ceil, ["1.23001"], "1.2301"],
  [ceil, [0], "0.0000"],
  [ceil, ["-0.00001"], "0.0000"],
  [formatNumber, ["1234567.890"], "1,234,567.89"],
  [formatNumber, ["1e21"], "1,000,000,000,000,000,000,000"],
  [formatNumber, [-1234], "-1,234"],
  [formatNumber, ["-123456.7891"], "-123,456.7891"],
  [amountFormatted, ["1234.56781"], "1,234.5679"],
  [amountFormatted, [1.5], "1.5"],
  [amountFormatted, ["0.00001"], "0.0001"],
  [amountFormatted, ["0.00001", undefined, "floor"], "0"],
  [formatBalanceDisplay, ["1234.000012345"], "1,234.00001"],
  [formatBalanceDisplay, ["0.50000"], "0.5"],
  [formatBalanceDisplay, ["12.3456789", 2], "12.34"],
  [formatBalanceDisplay, ["0.000"], "0"],
  [formatBalanceDisplay, ["007.10"], "7.1"],
  [formatBalanceDisplay, [1e-7], "0.0000001"],
  [formatAssetListBalanceDisplay, ["0.00005"], "<0.0001"],
  [formatAssetListBalanceDisplay, ["0.0001"], "0.0001"],
  [formatAssetListBalanceDisplay, ["0"], "0"],
  [formatKelv, ["12345678901"], "1,234.5678"],
  [formatKelv, [10_000_000], "1.00"],
  [formatKelv, [5], "0.00"],
  [formatKelv, [-5], "-0.0001"],
  [formatKelv, [120_000_000, 4, 0], "12"],
  [formatKelv, [undefined], "0.00"],
  [formatOverviewBalance, ["1234.5678"], "1,234.56"],
  [formatOverviewBalance, [0], "0.00"],
  [formatOverviewBalance, ["9999999.999"], "9,999,999.99"],
  [formatOverviewBalance, ["12345678.9"], "12 M"],
  [formatOverviewBalance, [15_600_000], "16 M"],
  [formatOverviewBalance, [999_999_999], "1 B"],
  [formatOverviewBalance, ["1234567890123456"], "1235 T"],
])("%p formats %p as %p", (write, values, expected) => {
  expect(write(...(values as never[]))).toBe(expected);
});

// Digits after the seventh decimal are dropped, not rounded. The last row is too large for a
// `number`, so it would change if the conversion didn't use BigInt.
test.each([
  [" 12.5 ", "125000000", "12.5"],
  ["007.10", "71000000", "7.1"],
  [".5", "5000000", "0.5"],
  ["1.123456789", "11234567", "1.1234567"],
  ["", "0", "0"],
  ["90071992547409931", "900719925474099310000000", "90071992547409931"],
])("%p coins are %s sub-units", (text, baseUnits, kelv) => {
  expect(convertDecimalStringToKelv(text)).toEqual({
    baseUnits,
    kelv,
    valueWithPrefix: `0x${baseUnits}`,
  });
});

// Stricter than `bn`, which accepts "-1" and "1e3".
test.each(["-1", "1e3", "1,5", "1.2.3", "0x10", "1 000"])("%p is rejected as an amount", (text) => {
  expect(() => convertDecimalStringToKelv(text)).toThrow("Not a decimal amount");
});

test("coins and sub-units are converted exactly, but fractions of a sub-unit are cut off", () => {
  expect(toSubUnits("0.02")).toBe("200000");
  // The product is 19999999.9, and rounding it would turn this into two whole coins.
  expect(toSubUnits("1.99999999")).toBe("19999999");
  expect(toCoins("900719925474099310000001")).toBe("90071992547409931.0000001");
});

test("a network fee can be exactly the minimum or maximum, but not beyond", () => {
  const fees: DecimalInput[] = [0.005, "0.1", 0.0049, "0.1001", "", "fee"];
  // An empty fee counts as 0, which is below the minimum. "fee" becomes NaN, which fails both
  // comparisons.
  expect(fees.map(isValidGasFee)).toEqual([true, true, false, false, false, false]);
});
