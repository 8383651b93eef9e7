/*
 * Runs the rules behind the swap form as plain functions, without rendering it. The first half is
 * about amounts: what balances and limits allow, and how much of a coin stays back for its network
 * fee. The second half is about choices: which coins and pairs are offered, which form is active,
 * and whether to wait or to report maintenance. Where a test has a table, its rows are laid over a
 * base state.
 */
import type { SubUnits } from "@/base/amounts/kelv";
import type { NvtItem } from "@/chain/tokens/tokenClient";
import { resolveSwapAvailability } from "../useSwapAvailability";
import { selectPair } from "./pairOptions";
import { serviceFieldError } from "./serviceSwap";
import { activeForm, awaitsPairs, type TradePairOption } from "./swapFormState";
import { depositError, depositReserve, maxDeposit, thorchainPairOptions } from "./thorchainSwap";
import { saleProblem } from "./tokenSide";

const limits = { minAmountRaw: 50n, maxAmountRaw: 500n, estimatedReceiveValue: "1" };
const buy = (balance: bigint, fee = 0n) => ({ balance, method: "usdt", fee }) as const;

// The first row breaks two rules, as 40 is above the balance of 30 and below the minimum of 50,
// and the balance wins. In the second, 100 equals the balance, so it's the fee of 1 that can't be
// paid.
test.each([
  ["insufficient", { amountRaw: 40n, buy: buy(30n) }],
  ["gaslessInsufficient", { amountRaw: 100n, buy: buy(100n, 1n) }],
  ["belowMin", { amountRaw: 49n, buy: buy(100n) }],
  ["aboveMax", { amountRaw: 501n, buy: buy(1000n) }],
  ["belowFee", { amountRaw: 60n, buy: buy(100n), estimatedReceiveValue: "0" }],
  [undefined, { amountRaw: 60n, buy: buy(100n) }],
])("the amount check of a swap from a stablecoin returns %p", (expected, form) => {
  expect(serviceFieldError({ ...limits, ...form })).toBe(expected);
});

const units = (amount: string) => amount as SubUnits;
const item: NvtItem = {
  identifier: "ab",
  txMaxSpendable: units("10000"),
  availableBalance: units("10000"),
  totalBalance: units("10000"),
  pendingBalance: units("0"),
};

test("a sell must leave enough for a fee paid in the token, and a shortfall due to pending change is reported as such", () => {
  const gas = { gasless: true, fee: "10" };
  // 9990 plus the fee of 10 is exactly the spendable 10000, while 9995 would need 10005.
  expect(saleProblem(9990n, item, gas)).toBeUndefined();
  expect(saleProblem(9995n, item, gas)).toBe("gaslessInsufficient");
  expect(saleProblem(9995n, item, { ...gas, gasless: false })).toBeUndefined();
  expect(saleProblem(10_001n, item, gas)).toBe("insufficient");
  // With the fee, 10011 is needed, which the total of 20000 covers once the pending 10000 can be
  // spent.
  const waiting = { ...item, totalBalance: units("20000"), pendingBalance: units("10000") };
  expect(saleProblem(10_001n, waiting, gas)).toBe("changePending");
});

const quote = {
  quote_id: "q",
  expires_at: "",
  estimated_out: "1",
  minimum_out: "1",
  gas_reserve: "30",
};

test("a deposit leaves enough of the coin for its network fee", () => {
  // On EVM chains, the larger of the fee and the quote's `gas_reserve` is kept. Solana ignores the
  // quote.
  expect(depositReserve("evm", { fee: 20n }, quote)).toBe(30n);
  expect(depositReserve("evm", {}, quote)).toBe(30n);
  expect(depositReserve("solana", { fee: 20n }, quote)).toBe(20n);
  expect(maxDeposit("evm", 100n, {}, 30n)).toBe(70n);
  expect(maxDeposit("evm", 20n, {}, 30n)).toBe(0n);
  // `maxAmount` replaces the subtraction, which would give 95.
  expect(maxDeposit("utxo", 100n, { fee: 5n, maxAmount: 60n }, 5n)).toBe(60n);
  expect(depositReserve("utxo", { reason: "feeRateTooHigh" }, quote)).toBeUndefined();
  const short = { fee: 5n, maxAmount: 60n, holdback: 8n, reason: "insufficientFunds" } as const;
  // With a `reason` set, the holdback of 8 takes precedence over the fee of 5.
  expect(depositReserve("zcash", short, quote)).toBe(8n);
});

/**
 * 95 of 100 leaves 5, which is short of the reserve of 10 unless a row changes that.
 */
const coin = { amount: 95n, balance: 100n, reserve: 10n, isQuoted: true };

// A short reserve is reported only with a current quote, and 90 leaves exactly the 10 it needs. In
// the last row, the remaining 10 covers the reserve of 1, but the 9 left after the fee is below
// the rent minimum of 50.
test.each([
  ["nativeGas", { deposit: { fee: 10n } }],
  [undefined, { deposit: { fee: 10n }, isQuoted: false }],
  [undefined, { deposit: { fee: 10n }, amount: 90n }],
  ["feeUnavailable", { deposit: { hasFailed: true } }],
  ["belowDust", { deposit: { reason: "amountBelowDust" as const } }],
  ["senderBelowRent", { deposit: { fee: 1n, rentExemptMinimum: 50n }, amount: 90n, reserve: 1n }],
])("the check of a coin's deposit returns %p", (expected, form) => {
  expect(depositError({ ...coin, ...form })).toBe(expected);
});

test("a coin is only offered if it's allowed and supported, and the account has a wallet for it", () => {
  const on = (chain: string, symbol: string) => ({ chain, symbol, decimals: 8, available: true });
  const listed = [on("ethereum", "ETH"), on("bitcoin", "BTC"), on("dogecoin", "DOGE")];
  const allowed = new Set(["ETH", "BTC", "DOGE"]);
  // Bitcoin drops out for lack of an address, Dogecoin even though it's allowed and has one.
  const offered = thorchainPairOptions(listed, allowed, (chain) =>
    chain === "bitcoin" ? "" : "address",
  );
  expect(offered.map(({ chain, token }) => chain + token)).toEqual(["ethereumeth"]);
  expect(thorchainPairOptions(listed, new Set(), () => "address")).toEqual([]);
});

test("the pair is the user's choice, or else the one that the screen was opened with, or else the first", () => {
  const pairs = [
    { chain: "bsc", token: "usdt" },
    { chain: "tron", token: "usdt" },
  ];
  const pair = { chain: "TRON", token: "USDT" };
  expect(selectPair(pairs, undefined, pair)).toBe(pairs[1]);
  expect(selectPair(pairs, pairs[0], pair)).toBe(pairs[0]);
  // A choice that isn't listed gives way to the first pair, not to the one that the screen was
  // opened with.
  expect(selectPair(pairs, { chain: "tron", token: "usdc" }, pair)).toBe(pairs[0]);
  expect(selectPair(pairs, undefined, undefined)).toBe(pairs[0]);
});

test("the picked kind of swap is replaced only if it has nothing to offer and the other kind does", () => {
  const form = (selectedPair?: TradePairOption, isLoadingPairs = false) => ({
    selectedPair,
    isLoadingPairs,
  });
  const [full, none, loading] = [form({} as TradePairOption), form(), form(undefined, true)];
  expect(activeForm("thorchain", full, loading)).toBe(loading);
  expect(activeForm("thorchain", full, none)).toBe(full);
  expect(activeForm("stable", none, full)).toBe(full);
  // Both forms are empty here, and `toBe` compares identity, so the picked one has to be returned.
  expect(activeForm("stable", none, form())).toBe(none);
});

// The two results are for an untouched form and for one with typed input. An earlier error ends
// the first load, so during a retry only the typed form waits.
test.each([
  ["during the first load", { fetchStatus: "fetching" }, [true, true]],
  ["during a retry", { fetchStatus: "fetching", errorUpdateCount: 1 }, [false, true]],
  ["once they're loaded", { data: [] }, [false, false]],
  ["if they can't be requested", {}, [false, false]],
])("a form knows whether to wait for its pairs %s", (_, state, waits) => {
  const offered = { isError: false, errorUpdateCount: 0, fetchStatus: "idle", ...state };
  expect([awaitsPairs(offered, false), awaitsPairs(offered, true)]).toEqual(waits);
});

// Loaded data outweighs a later error, and a missing `enabled` counts as available. Without data,
// one past error is enough for maintenance.
test.each([
  [{ data: { global: { enabled: false } } }, "maintenance"],
  [{ data: { global: {} } }, "available"],
  // A refetch has failed
  [{ data: {}, isError: true, errorUpdateCount: 1 }, "available"],
  [{}, "loading"],
  [{ isError: true, errorUpdateCount: 1 }, "maintenance"],
  // Never loaded, and being retried
  [{ errorUpdateCount: 1 }, "maintenance"],
])("the query state %j means %s", (state, expected) => {
  const first = { isError: false, errorUpdateCount: 0 };
  expect(resolveSwapAvailability({ ...first, ...state })).toBe(expected);
});
