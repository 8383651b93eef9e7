/*
 * Checks the helpers that turn an order into text and figures for display: elapsed time, large
 * sells, payout notices, risk fees and the status chip. The tests that need an order spread one
 * shared buy and override only the fields they're about, so a change to that base can alter the
 * meaning of several cases at once.
 */
import type { SwapOrder } from "../relay/order";
import { getSwapPayoutNotice } from "../relay/payoutNotice";
import { getSwapRiskFeeDisplay } from "../relay/riskFee";
import { elapsedText } from "./elapsedText";
import { isLargeSell, largeOrderThresholdRaw } from "./largeOrder";
import { statusChipText } from "./statusChip";

/**
 * The status matters where a test doesn't override it: the payout notice is expected while
 * sending, but not while pending.
 */
const order: SwapOrder = {
  swap_id: "a",
  direction: "buy_nvt",
  status: "sending",
  chain: "bsc",
  token: "usdt",
};

// The first case drops its 5 seconds because hours are shown, and 59,999 ms is rounded down
// instead of becoming a minute.
test.each([
  [3_725_000, "1h 02m"],
  [65_000, "1m 05s"],
  [59_999, "59s"],
  [-1, "0s"],
  [NaN, "0s"],
])("%d ms is shown as %s", (ms, text) => {
  expect(elapsedText(ms)).toBe(text);
});

test("a sell that reaches the threshold counts as large until it has ended", () => {
  expect(largeOrderThresholdRaw("1000.5", 2)).toBe(100_050n);
  for (const none of [undefined, "", 0, "-1", "much"]) {
    expect(largeOrderThresholdRaw(none, 2)).toBeNull();
  }
  const sell: SwapOrder = { ...order, direction: "sell_nvt", amount_in: "1000" };
  // Each line after this one changes a single field, so that one condition alone turns the sell
  // down.
  expect(isLargeSell(sell, 10, 2)).toBe(true);
  expect(isLargeSell({ ...sell, amount_in: "999" }, 10, 2)).toBe(false);
  expect(isLargeSell({ ...sell, status: "completed" }, 10, 2)).toBe(false);
  expect(isLargeSell({ ...sell, direction: "buy_nvt" }, 10, 2)).toBe(false);
});

test("a payout's payments are listed, and an unreadable one is skipped without renumbering the others", () => {
  jest.spyOn(console, "warn").mockReturnValue();
  const payout = {
    paid_amount: "100",
    total_amount: "400",
    payments: [
      { amount: "100", status: "paid" },
      { amount: "?", status: "paid" },
      { amount: "200", status: "sending" },
    ],
  };
  // With 2 decimals, 100 of 400 sub-units reads as "1" of "4", a progress of 0.25. The payment of
  // "?" is left out, but the last one keeps index 3, its place in the full list counted from 1.
  expect(getSwapPayoutNotice({ ...order, payout }, 2)).toEqual({
    paid: "1",
    total: "4",
    progress: 0.25,
    payments: [
      { index: 1, amount: "1", state: "paid" },
      { index: 3, amount: "2", state: "processing" },
    ],
    done: 1,
    processingIndexes: [3],
  });
  // A payout with a single payment gets no notice.
  const single = { ...payout, payments: payout.payments.slice(0, 1) };
  expect(getSwapPayoutNotice({ ...order, payout: single }, 2)).toBeUndefined();
  expect(getSwapPayoutNotice({ ...order, payout, status: "pending" }, 2)).toBeUndefined();
});

test("a buy shows its risk fee, and that it was waived, but a sell shows none", () => {
  // 125 basis points are 1.25%, and 50 sub-units with 2 decimals are 0.5 USDT.
  const risk_fee = { amount: "50", rate_bps: 125, level: "high", notice: "first_time_waived" };
  const expected = { amount: "0.5 USDT", rate: "1.25%", level: "high", isWaived: true };
  expect(getSwapRiskFeeDisplay({ ...order, risk_fee }, 2, "USDT")).toEqual(expected);
  expect(getSwapRiskFeeDisplay({ ...order, risk_fee, direction: "sell_nvt" }, 2, "")).toBeNull();
});

// The last status has no text of its own, so it falls back to pending.
test.each([
  ["pending", {}, "otherAssets:swap.statusChip.pending"],
  ["pending", { gasless: { status: "failed" } }, "otherAssets:swap.statusChip.failed"],
  ["mempool_seen", {}, "otherAssets:swap.stages.confirmed"],
  ["send_failed", {}, "otherAssets:swap.stages.received"],
  ["refund_pending", {}, "otherAssets:swap.status.refund_pending"],
  ["dreaming", {}, "otherAssets:swap.statusChip.pending"],
])("an order's status chip has the right text for status %s and %j", (status, more, key) => {
  expect(statusChipText({ ...order, status, ...more }, "TOVI").key).toBe(key);
});
