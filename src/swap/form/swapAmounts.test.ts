import {
  fittedTradeAmount,
  getAcceptedTradeAmountInput,
  getTradeAmountInputDecimals,
  isTradeAmountInputAllowed,
  rescaleTradeLimitRaw,
  normalizeTypedTradeAmount,
  truncateTradeFee,
  truncateTradeMaxAmountRaw,
} from "./amountInput";
import {
  getSwapPayFromReceive,
  getSwapPercentFeeAbsolute,
  getSwapReceiveFromPay,
  maxSwapAmount,
  quoteSwap,
  resolveSwapFee,
  resolveSwapLimitsRaw,
} from "./swapAmounts";

test.each([
  [" usdt ", 6, 2],
  ["USDT", 0, 0],
  ["ETH", 18, 6],
  ["constructor", 4, 4],
  [undefined, 18, 6],
])("for %p with %i decimals, the user can type up to %i decimals", (symbol, decimals, typed) => {
  expect(getTradeAmountInputDecimals(symbol, decimals)).toBe(typed);
});

test("a field accepts only valid or unfinished amounts, and text that's too long can be shortened", () => {
  const allowed = ["", "5", "5.", ".5", ".", "0.05"];
  const rejected = ["0.055", "1.2.3", "-1", "1e3", " 1", "1,5"];
  expect(allowed.map((text) => isTradeAmountInputAllowed(text, 2))).not.toContain(false);
  expect(rejected.map((text) => isTradeAmountInputAllowed(text, 2))).not.toContain(true);
  expect(["", "5", "5."].map((text) => isTradeAmountInputAllowed(text, 0))).not.toContain(false);
  expect([".", "5.5"].map((text) => isTradeAmountInputAllowed(text, 0))).not.toContain(true);
  expect(getAcceptedTradeAmountInput("1.23", "1.234", 2)).toBe("1.23");
  expect(getAcceptedTradeAmountInput("1.2345", "1.234", 2)).toBe("1.234");
  expect(getAcceptedTradeAmountInput("1.2345", "1.23456", 2)).toBe("1.2345");
});

const typeInto = (keys: string, inputDecimals: number) =>
  keys
    .split("")
    .reduce((shown, key) => normalizeTypedTradeAmount(shown, shown + key, inputDecimals), "");

describe.each(["English", "German"])("on a device set to %s", (language) => {
  const isEnglish = language === "English";
  beforeEach(() => {
    jest.spyOn(Number.prototype, "toLocaleString").mockReturnValue(isEnglish ? "1.1" : "1,1");
  });
  afterEach(() => jest.restoreAllMocks());

  test.each([
    ["5,50", 2, "5.50"],
    ["0,5", 6, "0.5"],
    ["1,234", 2, "1.23"],
    ["1,234.567", 2, "1.23"],
    ["1,5", 0, "1."],
    ["12.5", 0, "12."],
  ])("typing %s with %i decimals allowed gives %s", (keys, inputDecimals, kept) => {
    expect(typeInto(keys, inputDecimals)).toBe(kept);
  });

  test.each([
    ["a digit added after a separator", "1,234", "1,2345", "12345"],
    ["a digit deleted", "1,234", "1,23", "123"],
    ["a digit replaced", "1,234", "5,234", "5234"],
    ["a digit added to the fraction", "1,234.5", "1,234.56", "1234.56"],
    ["a comma typed at the end", "1,234", "1,234,", "1234."],
    ["a comma typed in the middle", "12,345", "1,2,345", "1.2345"],
    ["a comma typed after a leading zero", "0500", "0,500", "0.500"],
    ["pasted over an amount with separators", "1,234.5", "5,50", "5.50"],
    ["pasted over an amount with the same beginning", "1,234.5", "1,50", "1.50"],
    ["pasted over an amount with the same beginning and end", "1,239.5", "1,5", "1.5"],
    ["pasted, with a comma that can't separate thousands", "", "1234,500", "1234.500"],
    [
      "pasted, with a comma that could separate thousands",
      "",
      "1,000",
      isEnglish ? "1000" : "1.000",
    ],
    [
      "a comma that could separate thousands, pasted over an amount with a separator",
      "2,345",
      "1,000",
      isEnglish ? "1000" : "1.000",
    ],
    [
      "a comma that could separate thousands, pasted over an amount with the same beginning",
      "1,239.5",
      "1,000",
      isEnglish ? "1000" : "1.000",
    ],
    ["the fraction deleted", "1,239.5", "1,239", "1239"],
    ["typed on an Arabic keyboard", "1,234", "1,234٫", "1234."],
    ["typed on a Persian keyboard", "1,234.", "1,234.۵", "1234.5"],
  ])("%s: changing %p to %p gives %s", (_, shown, typed, kept) => {
    expect(normalizeTypedTradeAmount(shown, typed, 6)).toBe(kept);
  });
});

test("an amount is cut to the decimals that a newly chosen token allows", () => {
  expect(["1.239", "7"].map((text) => fittedTradeAmount(text, 2))).toEqual(["1.23", "7"]);
});

test("rounding never makes a limit looser, and never raises Max or a fee", () => {
  expect([
    rescaleTradeLimitRaw(151n, 4, 2, "ceil"),
    rescaleTradeLimitRaw(151n, 4, 2, "floor"),
  ]).toEqual([2n, 1n]);
  expect(rescaleTradeLimitRaw(7n, 2, 4, "ceil")).toBe(700n);
  expect([987n, 0n].map((raw) => truncateTradeMaxAmountRaw(raw, 4, 2))).toEqual([900n, 0n]);
  expect(["0.129", "1.50", "free", ""].map((fee) => truncateTradeFee(fee, 2))).toEqual([
    "0.12",
    "1.5",
    "free",
    "0",
  ]);
});

const config = {
  buy_fees: { bsc: { fee: 1 }, tron: {} },
  sell_fees: { dolv: { fee: "0.3", fee_type: "percent" } },
  chains: { tron: { flat_fee: "2" } },
  flat_fee: "9",
  fee_type: "percent",
  sell_limits: { dolv: { min: "5" } },
  buy_limits: { bsc: { min: "100", max: 900 } },
  min_amount: 1_234_567,
  max_amount: "9999999",
};

test.each([
  ["buy_nvt", "dolv", "bsc", 1, "flat"],
  ["buy_nvt", "dolv", "tron", "2", "percent"],
  ["sell_nvt", "dolv", "bsc", "0.3", "percent"],
  ["sell_nvt", "", "bsc", "9", "percent"],
] as const)(
  "the fee comes from the most specific setting: %s of %p on %s",
  (direction, identifier, chain, flatFee, feeType) => {
    expect(resolveSwapFee(config, direction, identifier, chain)).toEqual({ flatFee, feeType });
  },
);

test("an asset's own limits count only if both are set, and the general limits are rescaled", () => {
  const limits = (direction: "buy_nvt" | "sell_nvt", decimals: number) =>
    Object.values(resolveSwapLimitsRaw(config, direction, "dolv", "bsc", decimals));
  expect(limits("buy_nvt", 18)).toEqual([100n, 900n]);
  expect(limits("sell_nvt", 4)).toEqual([12_346n, 99_999n]);
  expect(
    Object.values(resolveSwapLimitsRaw({ min_amount: "1.5" }, "buy_nvt", "", "bsc", 6)),
  ).toEqual([undefined, undefined]);
});

describe("the fee of a swap", () => {
  const percent = { feeType: "percent", feeValue: "0.3", payDecimals: 6 };
  const flat = { feeType: "flat", feeValue: "1.5", payDecimals: 6 };
  test.each([
    ["0.3%", percent, "10", "9.970000"],
    ["1.5 flat", flat, "10", "8.500000"],
    ["a fee as high as the amount", flat, "1.5", "0"],
    ["unknown fee", { ...flat, feeValue: undefined }, "10", ""],
    ["no amount", percent, "", ""],
  ])("determines what the user receives: %s", (_, fee, payAmount, receive) => {
    expect(getSwapReceiveFromPay({ ...fee, payAmount, receiveDecimals: 6 })).toBe(receive);
  });
  test.each([
    ["0.3%", percent, "100", "100.31"],
    ["1.5 flat", flat, "100", "101.5"],
    ["100%", { ...percent, feeValue: "100" }, "100", undefined],
    ["an amount below the smallest unit", percent, "0.0000001", undefined],
  ])("determines what the user has to pay: %s", (_, fee, receiveAmount, pay) => {
    expect(getSwapPayFromReceive({ ...fee, receiveAmount, payInputDecimals: 2 })).toBe(pay);
  });
  test("is undefined if a percentage rounds down to zero", () => {
    expect(getSwapPercentFeeAbsolute("0.0001", "0.3", 6)).toBeUndefined();
  });
});

const terms = {
  feeType: "percent",
  feeValue: "0.3",
  payDecimals: 6,
  receiveDecimals: 6,
  payInputDecimals: 2,
};

test("each amount of a swap can be calculated from the other", () => {
  expect(quoteSwap({ source: "pay", value: "10" }, terms)).toMatchObject({
    amountRaw: 10_000_000n,
    receiveAmount: "9.97",
    percentFeeAbsolute: "0.03",
  });
  const wanted = quoteSwap({ source: "receive", value: "100" }, terms);
  expect(wanted).toMatchObject({ amount: "100.31", receiveAmount: "100" });
  const unknown = { ...terms, feeType: "flat", feeValue: undefined };
  expect(quoteSwap({ source: "pay", value: "10" }, unknown).receiveAmount).toBe("");
});

test("Max never exceeds the balance, the limit, or what can be typed", () => {
  expect(maxSwapAmount(12_345_678n, undefined, 6, 2)).toBe("12.34");
  expect(maxSwapAmount(12_345_678n, 5_000_001n, 6, 2)).toBe("5");
  expect([undefined, 0n].map((balance) => maxSwapAmount(balance, undefined, 6, 2))).toEqual([
    "0",
    "0",
  ]);
});
