import { formatCountdown, formatDurationFull, formatKelv, truncateAddress } from "./format";
import { isLowHashrate, LOW_HASHRATE_GHS_THRESHOLD, parseHashrateToGhs } from "./hashrate";

test.each<[number, string]>([
  [0, "00:00:00"],
  [59.9, "00:00:59"],
  [86_400, "24:00:00"],
  [360_000, "100:00:00"],
  [NaN, "00:00:00"],
])("a countdown of %d s is shown as %s", (seconds, text) =>
  expect(formatCountdown(seconds)).toBe(text),
);

test.each<[number, string]>([
  [999, "0s"],
  [-5, "0s"],
  [90_000, "1m 30s"],
  [3_600_000, "1h 0m 0s"],
  [90_061_000, "1d 1h 1m 1s"],
])("a duration of %d ms is shown as %s", (ms, text) => expect(formatDurationFull(ms)).toBe(text));

test.each<[string, string]>([
  ["5", "0.0000005"],
  ["1000000", "0.1"],
  ["100000000000", "10,000"],
  ["", "0"],
])("%s base units are %s KELV", (units, text) => expect(formatKelv(units)).toBe(text));

test("an address is shortened only if that makes it shorter", () => {
  expect(truncateAddress("123456789012345")).toBe("123456789012345");
  expect(truncateAddress("1234567890123456")).toBe("12345678…123456");
});

test.each<[string, number]>([
  ["  50 gh / S ", 50],
  ["100000 KH/s", 0.1],
  ["0.09 TH/s", 90],
  ["1.2.3 PH/s", 1_200_000],
  ["3 EH/s", 0],
  ["1,234 TH/s", 0],
  ["50 GH/sec", 0],
  [". GH/s", 0],
])("%s is parsed as %d GH/s", (text, speed) => expect(parseHashrateToGhs(text)).toBeCloseTo(speed));

test.each<[string, boolean]>([
  ["99.9 GH/s", true],
  ["100 GH/s", false],
  ["0 GH/s", false],
  ["unknown", false],
])("%s is a low hashrate: %s", (text, isLow) =>
  expect(isLowHashrate(text, LOW_HASHRATE_GHS_THRESHOLD)).toBe(isLow),
);
