import { swapPayoutRowKey } from "@/chain/wallet/history/historyRow";
import { formatDurationSeconds, swapOrderRemainingSeconds } from "./expiry";
import {
  hasSwapDepositBroadcast,
  isUnpaidRelaySwap,
  preferFresherSwapOrder,
  type SwapOrder,
} from "./order";
import { expandSwapPayoutTransactions, indexCompletedBuyPayouts } from "./payouts";
import {
  activeSwapStageIndex,
  getSwapStageInfo,
  nextPersistedSwapStageDurations,
  resolveSwapStageDurations,
} from "./stages";
import { findSwapAssetId, formatSwapPairLabel, normalizeOrderChain } from "./swapChains";

const minute = (count: number) => new Date(Date.UTC(2026, 0, 1, 12, count)).toISOString();
const order = (part: Partial<SwapOrder> = {}): SwapOrder => ({
  swap_id: "a",
  direction: "buy_nvt",
  status: "pending",
  chain: "bsc",
  token: "usdc",
  created_at: minute(0),
  ...part,
});

test.each([
  ["it's new", {}, true],
  ["the relay has seen its deposit", { source_tx_hash: "0x1" }, false],
  ["its signed deposit was submitted", { gasless: { status: "submitted" } }, false],
  ["its deposit failed before it was broadcast", { gasless: { status: "failed" } }, false],
  ["it was canceled", { status: "cancelled" }, false],
])("only a new order counts as unpaid (%s)", (_, part, isUnpaid) => {
  expect(isUnpaidRelaySwap(order(part))).toBe(isUnpaid);
});

test("a failed gasless deposit counts as broadcast only if the relay reports its transaction", () => {
  expect(hasSwapDepositBroadcast(order({ gasless: { status: "failed", tx_hash: "0x1" } }))).toBe(
    true,
  );
  expect(hasSwapDepositBroadcast(order({ gasless: { status: "failed" } }), "0x1")).toBe(false);
});

test.each([
  ["pending", "buy_nvt", { key: "sent", labelToken: "USDC" }],
  ["deposit_detected", "sell_nvt", { key: "confirmed", labelToken: "DOLV" }],
  ["sending", "buy_nvt", { key: "received", labelToken: "DOLV" }],
  ["sending", "sell_nvt", { key: "received", labelToken: "USDC" }],
  ["completed", "buy_nvt", undefined],
  ["of_tomorrow", "buy_nvt", undefined],
] as const)("in status %s, the current stage of a %s order is %j", (status, direction, info) => {
  expect(getSwapStageInfo(order({ status, direction }), "DOLV")).toEqual(info);
});

describe("stage durations", () => {
  const MINUTE = 60_000;
  const status_at = { mempool_seen: minute(1), confirming: minute(3), completed: minute(7) };
  const durations = (part: Partial<SwapOrder>, persisted = {}, now = minute(10)) => {
    const { status, created_at, updated_at, status_at: statusAt } = order(part);
    const times = { status, createdAt: created_at, updatedAt: updated_at, statusAt, persisted };
    const isFrozen = ["completed", "refunded", "cancelled"].includes(status);
    const read = resolveSwapStageDurations({ ...times, now: Date.parse(now), isFrozen });
    return Object.values(read).map((time) => (time === undefined ? "-" : time / MINUTE));
  };
  test.each([
    ["of an order in progress", { status: "deposit_detected", status_at }, [1, 9, "-"]],
    ["of a completed order", { status: "completed", status_at }, [1, 2, 4]],
    [
      "of a completed order that lacks its end time",
      {
        status: "completed",
        status_at: { ...status_at, completed: undefined as never },
        updated_at: minute(8),
      },
      [1, 2, 5],
    ],
    ["of an order waiting for its deposit", { status: "pending", status_at }, [10, "-", "-"]],
    ["of a refunded order", { status: "refunded", status_at, updated_at: minute(5) }, [1, 2, 2]],
  ])("%s", (_, part, expected) => expect(durations(part)).toEqual(expected));

  test("saved durations fill in missing ones, and aren't saved again if nothing has changed", () => {
    const gap = { status: "sending", status_at: { mempool_seen: minute(1) } };
    expect(durations(gap, { 1: 2 * MINUTE })).toEqual([1, 2, 7]);
    const times = { status: "sending", createdAt: minute(0), statusAt: status_at };
    const first = nextPersistedSwapStageDurations(times);
    expect(first).toEqual({ 0: MINUTE, 1: 2 * MINUTE });
    expect(nextPersistedSwapStageDurations({ ...times, persisted: first })).toBeUndefined();
  });
  test("an unknown status counts as past every stage", () => {
    expect(["expired", "refunded", "new"].map(activeSwapStageIndex)).toEqual([0, 2, 3]);
  });
});

test("the relay's countdown takes precedence over the device's clock", () => {
  const now = Date.parse(minute(0));
  expect(swapOrderRemainingSeconds(90.7, minute(1), now)).toBe(90);
  expect(swapOrderRemainingSeconds(undefined, minute(1), now + 800)).toBe(60);
  expect(swapOrderRemainingSeconds(undefined, "soon", now)).toBeUndefined();
  expect([-5, 65.9, 6000, undefined].map(formatDurationSeconds)).toEqual([
    "00:00",
    "01:05",
    "100:00",
    "—",
  ]);
});

test.each([
  ["BNB-Chain", "USDT", "usdt-bep20", "USDT-BEP20"],
  ["trc20", "usdt", "usdt-trc20", "USDT-TRC20"],
  ["tron", "usdc", undefined, "USDC-TRC20"],
  ["polygon", "dai", undefined, "DAI-POLYGON"],
])("on %s, the token %s is the asset %s", (chain, token, asset, label) => {
  expect(findSwapAssetId(chain, token)).toBe(asset);
  expect(formatSwapPairLabel(token, chain)).toBe(label);
  expect(normalizeOrderChain("constructor")).toBeUndefined();
});

describe("payouts", () => {
  const paid = (swap_id: string, amount_out: string, part: Partial<SwapOrder> = {}) =>
    order({
      swap_id,
      amount_out,
      status: "completed",
      target_tx_hash: " 0xAB",
      nvt_identifier: "dolv",
      ...part,
    });
  const rows = (recvAmount: string, orders: SwapOrder[], historyReady = true) =>
    expandSwapPayoutTransactions({
      transactions: [
        { txId: "ab", nvt: { operation: "transfer", identifier: "dolv", recvAmount } },
      ],
      historyReady,
      ordersByHash: indexCompletedBuyPayouts(orders),
      txId: (row) => row.txId,
      nvt: (row) => row.nvt,
      withSplit: (row, amount, swapId) => ({
        txId: swapPayoutRowKey(row.txId, swapId),
        nvt: { ...row.nvt, recvAmount: amount },
      }),
    }).map(({ txId, nvt }) => `${txId} ${nvt.recvAmount}`);

  const second = paid("b", "50", { created_at: minute(1) });
  test.each([
    [
      "a transfer for two swaps becomes a row for each, oldest first",
      "150",
      [second, paid("a", "100")],
      ["ab:a 100", "ab:b 50"],
    ],
    [
      "a transfer isn't split if its amount isn't the total of the swaps",
      "150",
      [second, paid("a", "99")],
      ["ab 150"],
    ],
    ["a transfer for one swap isn't split", "50", [second], ["ab 50"]],
    [
      "a swap of another token doesn't count",
      "150",
      [second, paid("a", "100", { nvt_identifier: "x" })],
      ["ab 150"],
    ],
  ])("%s", (_, received, orders, expected) => {
    expect(rows(received, orders)).toEqual(expected);
    expect(rows(received, orders, false)).toEqual([`ab ${received}`]);
  });

  test("the newer version of an order wins, or the one with its payout if both are the same age", () => {
    const [old, next] = [
      paid("a", "1", { updated_at: minute(1) }),
      paid("a", "1", { updated_at: minute(2) }),
    ];
    expect(preferFresherSwapOrder(next, old)).toBe(next);
    const unpaid = { ...old, status: "sending" };
    expect(preferFresherSwapOrder(unpaid, old)).toBe(old);
  });
});
