/*
 * Checks the rules for buying with small examples worked out by hand: choosing a price tier,
 * quoting and rounding, the allowed range, what an order still asks for, parsing the service's
 * responses, and the bonus. Most cases share the two tiers below and change one input at a time.
 * The last test is different, since it goes through the persisted payment store, where the order
 * of the calls matters.
 */
import { storage } from "@/base/storage/storage";
import { airdropBonus } from "./airdropBonus";
import {
  getBuyMaxReceiveAmount,
  getBuyMinReceiveAmount,
  getBuyPayRangeError,
  getBuyQuoteFromPay,
  getBuyQuoteFromTarget,
  getBuyTargetRangeError,
  matchBuyTierByTarget,
} from "./buyTiers";
import { dueAmount, payOrderDetailsSchema, type PayOrderDetails } from "./payOrder";
import { purchaseOptionsSchema, type BuyRateTier } from "./purchaseOptions";
import { tieredQuote } from "./tieredQuote";
import { getToviBuyQuote } from "./tovi/toviOrder";
import { useToviBuyPaymentStore } from "./tovi/useToviBuyPaymentStore";

/**
 * Parses a price tier such as "AS1 100-1000 @3 usdt 10-99": its code, the range of amounts received, the rate, and the
 * range of amounts paid in each currency.
 */
function tier(text: string): BuyRateTier {
  const [code = "", band = "", rate = "", ...ranges] = text.split(" ");
  const [minPayAmount = "", maxPayAmount = ""] = band.split("-");
  const cryptoPayAmountRanges = [];
  for (let index = 0; index < ranges.length; index += 2) {
    const [minAmount = "", maxAmount = ""] = ranges[index + 1]!.split("-");
    cryptoPayAmountRanges.push({ paymentCurrencyId: ranges[index]!, minAmount, maxAmount });
  }
  const amountToOneUnit = rate.slice(1);
  return { code, minPayAmount, maxPayAmount, amountToOneUnit, cryptoPayAmountRanges };
}
/**
 * The higher tier comes first, so the tests also show that the rules don't need ascending tiers.
 * Amounts from 1000 to 2000 belong to neither, which several cases below rely on.
 */
const tiers = [
  tier("AS2 2000-3000 @4 usdt 500-750 tovi 500-750"),
  tier("AS1 100-1000 @3 usdt 33-334 tovi 33-334"),
];

// Outside the tiers, the nearest end is used: the lowest tier for 5 and the highest for 99999. In
// the gap, 1500 gets the tier above it.
test.each([
  ["an amount within a tier", "100", "AS1"],
  ["an amount below all tiers", "5", "AS1"],
  ["an amount between two tiers", "1500", "AS2"],
  ["an amount above all tiers", "99999", "AS2"],
  ["an amount of zero", "0", undefined],
  ["text that isn't a number", "x", undefined],
])("the price tier is right for %s", (_, amount, code) => {
  expect(matchBuyTierByTarget(amount, tiers)?.code).toBe(code);
});

test("a quote is rounded in the service's favor, and has the code of the tier for the amount paid", () => {
  const inputDecimals = 2;
  const params = { tiers, paymentCurrencyId: "usdt", inputDecimals };
  // 100 / 3 = 33.333…, rounded up to two decimals.
  expect(getBuyQuoteFromTarget({ ...params, targetAmount: "100" })).toMatchObject({
    payAmount: "33.34",
    receiveAmount: "100",
    currencyCode: "AS1",
  });
  // Neither tier has a range for "eth", so there's no code. With the ranges of "usdt" as the
  // fallback, 2000 / 4 = 500 is the lower end of AS2.
  const other = { ...params, paymentCurrencyId: "eth", targetAmount: "2000" };
  expect(getBuyQuoteFromTarget(other)?.currencyCode).toBeUndefined();
  const withFallback = { ...other, fallbackPaymentCurrencyId: "usdt" };
  expect(getBuyQuoteFromTarget(withFallback)?.currencyCode).toBe("AS2");
  // 33.9 * 3 = 101.7, rounded down to whole coins.
  const paid = { tiers, paymentCurrencyId: "usdt", payAmount: "33.9" };
  expect(getBuyQuoteFromPay(paid)).toMatchObject({ receiveAmount: "101", currencyCode: "AS1" });
});

test("an amount is out of range if it's below or above all tiers, but not if it's between two", () => {
  expect([getBuyMinReceiveAmount(tiers), getBuyMaxReceiveAmount(tiers)]).toEqual(["100", "3000"]);
  const target = (amount: string) => getBuyTargetRangeError(amount, tiers, "KELV");
  expect(target("99")).toEqual({ code: "belowMin", amount: "100", symbol: "KELV" });
  expect(target("3001")).toEqual({ code: "aboveMax", amount: "3000", symbol: "KELV" });
  // Zero and negative amounts give no range error, so a caller can't use this check to find out
  // whether an amount is valid.
  expect([target("1500"), target("0"), target("-1")]).toEqual([undefined, undefined, undefined]);
  // 20 lies between the ranges 0-9 and 33-334. The expected limit is the start of AS1, although
  // the lowest range starts at 0.
  const fromZero = [tier("AS0 1-9 @1 usdt 0-9"), ...tiers];
  expect(getBuyPayRangeError("20", fromZero, "usdt", "USDT")?.amount).toBe("33");
});

const KELV = {
  id: "KELV",
  symbol: "KELV",
  decimals: 7,
  buyOptions: [{ paymentCurrencyIds: ["usdt"], tiers }],
};
const paymentCurrencies = [
  { id: "usdt", symbol: "USDT", decimals: 6 },
  { id: "eth", symbol: "ETH", decimals: 18 },
];

// 33.4 * 3 = 100.2 becomes 100, because KELV is sold in whole coins here despite its 7 decimals,
// while 33.45 * 3 = 100.35 keeps the 2 decimals of the other asset. In the other direction, 100 /
// 3 is rounded up to 33.334, and 300 / 3 is padded to 100.000.
test.each([
  ["KELV in whole coins", KELV, "pay", "33.4", ["33.4", "100"]],
  [
    "another asset with its own decimals",
    { ...KELV, id: "DORU", decimals: 2 },
    "pay",
    "33.45",
    ["33.45", "100.35"],
  ],
  ["the price with three decimals", KELV, "receive", "100", ["33.334", "100"]],
  ["a round price with three decimals, too", KELV, "receive", "300", ["100.000", "300"]],
  ["no price for an amount of zero", KELV, "receive", "0", ["", "0"]],
] as const)("the buy screen quotes %s", (_, asset, source, value, sides) => {
  const params = { asset, payCategory: "USD", paymentCurrencies, source, value } as const;
  const { quote, supported } = tieredQuote(params);
  expect([quote?.payAmount, quote?.receiveAmount]).toEqual(sides);
  // The rate doesn't depend on the amount, so it's there even for zero.
  expect([supported, quote?.rateText]).toEqual([true, "1 USDT ≈ 3 KELV"]);
  // The payment currencies include ETH, but the asset's only buy option takes "usdt".
  expect(tieredQuote({ ...params, payCategory: "ETH" }).supported).toBe(false);
});

test("there's no quote in the payment token for an amount with too many decimals or between two tiers", () => {
  // With 2 decimals, 33.345 can't be paid exactly, so it's refused rather than rounded. The gap is
  // treated more strictly than in `matchBuyTierByTarget`, which picks AS2 for 1500.
  const tovi = { id: "tovi", symbol: "TOVI", decimals: 2 };
  expect(getToviBuyQuote("receive", "100", tiers, tovi)).toMatchObject({ payAmount: "33.34" });
  expect(getToviBuyQuote("pay", "33.345", tiers, tovi)).toBeUndefined();
  expect(getToviBuyQuote("receive", "1500", tiers, tovi)).toBeUndefined();
});

/**
 * The order below was created 10 minutes earlier and is valid for 15, so it has 5 minutes left at
 * this time.
 */
const NOW = Date.parse("2026-05-01T12:00:00Z");
const order: PayOrderDetails = {
  id: 7,
  latestStatus: "pending_payment",
  currencyCode: "AS1",
  createdAt: "2026-05-01T11:50:00Z",
  validityInSeconds: 900,
  paymentIntentCryptoTotalAmount: "1000",
};

// A validity of 600 seconds ends exactly at `NOW`, which already counts as expired.
test.each([
  ["the full amount", {}, "1000"],
  ["the rest after a partial payment", { paymentIntentCryptoFilledAmount: "400" }, "600"],
  ["nothing once it's paid in full", { paymentIntentCryptoFilledAmount: "1000" }, undefined],
  ["nothing from the moment it expires", { validityInSeconds: 600 }, undefined],
  ["nothing if its creation time is unknown", { createdAt: undefined }, undefined],
  ["nothing while its delivery is pending", { latestStatus: "pending_delivery" }, undefined],
])("an order asks for %s", (_, change, due) => {
  expect(dueAmount({ ...order, ...change }, NOW)).toBe(due);
});

test("orders and prices are parsed even if the service sends numbers instead of strings, but an order needs a valid ID", () => {
  // The number becomes "1000", and the null price and the unknown field are left out, which gives
  // the original order again.
  const written = { ...order, paymentIntentCryptoTotalAmount: 1000, price: null, extra: 1 };
  expect(payOrderDetailsSchema(written)).toEqual(order);
  expect(payOrderDetailsSchema({ ...order, id: 0 })).toBeUndefined();
  // Null ranges become an empty list, and the 5 among the tiers is dropped without making the
  // whole response invalid.
  const tierWithNumbers = { ...tiers[1], minPayAmount: 100, cryptoPayAmountRanges: null };
  const asset = { ...KELV, buyOptions: [{ paymentCurrencyIds: [], tiers: [tierWithNumbers, 5] }] };
  expect(
    purchaseOptionsSchema({ assets: [asset], paymentCurrencies: [] })?.assets[0]?.buyOptions[0]
      ?.tiers,
  ).toEqual([{ ...tiers[1], cryptoPayAmountRanges: [] }]);
});

// The full bonus is 100 * 0.05 = 5 VEXA. With 7 of 10 given away, only 3 are left. The end time
// itself is still included, but one millisecond later isn't.
test.each([
  ["is limited to what's left", { totalAirdropped: "7000000000000000000" }, [true, "3"]],
  ["lasts until its end time", { endTime: "2026-05-01T12:00:00Z" }, [true, "5"]],
  ["ends after its end time", { endTime: NOW - 1 }, [false, "0"]],
  ["ends once everything is given away", { totalAirdropped: "10000000000000000000" }, [false, "0"]],
])("the bonus %s", (_, change, expected) => {
  const info = { enabled: true, totalLimit: "10000000000000000000", ratio: "0.05" };
  const { isActive, bonusAmount } = airdropBonus({ ...info, ...change }, "100", NOW);
  expect([isActive, bonusAmount]).toEqual(expected);
});

test("a second payment in the token can't be recorded until the service has counted the first", async () => {
  // The saved payments have to be loaded first, so that the test starts from a settled state.
  await useToviBuyPaymentStore.persist.whenLoaded();
  const { record } = useToviBuyPaymentStore.getState();
  const order = { id: 7, accountAddress: "kel", networkMode: "MAIN_NET", filledAmountSubUnit: "0" };
  const records = () => useToviBuyPaymentStore.getState().payments;
  // Recording resolves to a function that takes the record back.
  const undo = await record(order, "a", "400");
  // The order's filled amount is still "0", so the first 400 hasn't been counted yet.
  await expect(record(order, "b", "400")).rejects.toThrow("Payment is awaiting confirmation");
  const second = await record({ ...order, filledAmountSubUnit: "400" }, "b", "600");
  // Undoing the first payment mustn't remove the second, which has taken its place under the same
  // key. Undoing the second brings back the first.
  await undo();
  expect(records()["MAIN_NET:kel:7"]?.txHash).toBe("b");
  await second();
  expect(records()["MAIN_NET:kel:7"]?.txHash).toBe("a");

  // If saving fails, recording has to reject and leave no entry for order 8, or memory and storage
  // would differ.
  const full = jest.spyOn(storage, "setItem").mockRejectedValue(new Error("full"));
  jest.spyOn(console, "error").mockReturnValue(undefined);
  await expect(record({ ...order, id: 8 }, "c", "1")).rejects.toThrow("full");
  expect(Object.keys(records())).toEqual(["MAIN_NET:kel:7"]);
  full.mockRestore();
});
