import type { BrelCardTransaction } from "../client/cardSchemas";
import { withRefunds } from "../cards/useCardHistory";
import {
  txDisplayAmount,
  txNotCharged,
  txStatus,
  txTitleMerchant,
  txTopupRefunded,
} from "./cardTransaction";
import {
  brelHistoryRange,
  brelPickRangeDay,
  brelRangeMarks,
  inBrelHistoryRange,
} from "./historyRange";

const tx = (members: Partial<BrelCardTransaction>): BrelCardTransaction => ({
  id: "1",
  amount: "1",
  occurred_at: "2025-03-05T10:00:00Z",
  ...members,
});
const purchase = (provider_subtype: string) => ({ type: "external_purchase", provider_subtype });

test.each([
  [
    "the status code takes priority over the status text",
    { status_code: 6, status: "completed" },
    "txStatus.failed",
    "failed",
  ],
  [
    "with code 0, the status text is used",
    { status_code: 0, status: "unknown" },
    "txStatus.unknown",
    "pending",
  ],
  [
    "with an unknown code, the status text is used",
    { status_code: 12, status: "completed" },
    "txStatus.completed",
    "settled",
  ],
  [
    "a refunded top-up counts as failed",
    { type: "topup", status_code: 5 },
    "txStatus.refunded",
    "failed",
  ],
  [
    "a refunded withdrawal counts as settled",
    { type: "withdrawal", status_code: 5 },
    "txStatus.refunded",
    "settled",
  ],
  [
    "a declined purchase counts as failed",
    { ...purchase(" Advice "), status: "completed" },
    "txStatus.failed",
    "failed",
  ],
  ["a refunded purchase counts as settled", purchase("refund"), "txEvent.refund", "settled"],
  [
    "for a purchase with an unknown event, the status text is used",
    { ...purchase("other"), status: "voided" },
    "txStatus.voided",
    "failed",
  ],
])("%s", (_, members, key, tone) => {
  expect(txStatus(tx(members))).toMatchObject({ key: `card:${key}`, tone });
});

test("an unknown status is shown in the service's own words", () => {
  expect(txStatus(tx({ status: "toString" }))).toEqual({ word: "toString", tone: "pending" });
});

test.each([
  [{ amount: "-12.50", total_amount: "13.10" }, "-13.10"],
  [{ amount: "5" }, "+5"],
  [{ amount: "+5" }, "+5"],
  [{ amount: "-4.50" }, "-4.50"],
  [{ amount: "0" }, "+0"],
])("the amount of %j is shown as %s", (members, text) =>
  expect(txDisplayAmount(tx(members))).toBe(text),
);

test("uncharged purchases, refunded top-ups, and blank merchant names are recognized", () => {
  expect([txNotCharged(tx(purchase("failed"))), txNotCharged(tx(purchase("clearing")))]).toEqual([
    true,
    false,
  ]);
  expect(txTopupRefunded(tx({ type: "topup", status_code: 5 }))).toBe(true);
  expect(txTitleMerchant(tx({ details: { external: { merchant_name: "  " } } }))).toBeUndefined();
});

test("a range lasts from the first to the last microsecond of its days, whichever day is given first", () => {
  const range = brelHistoryRange("2025-03-05", "2025-03-10");
  expect(brelHistoryRange("2025-03-10", "2025-03-05")).toEqual(range);
  expect(range.to).toMatch(/\.999999Z$/);
  const first = new Date("2025-03-05T00:00:00").getTime();
  const last = new Date("2025-03-11T00:00:00").getTime() - 1;
  const isIn = (time: number) => inBrelHistoryRange(new Date(time).toISOString(), range);
  expect([first - 1, first, last, last + 1].map(isIn)).toEqual([false, true, true, false]);
  expect(brelHistoryRange("", "")).toEqual({});
});

test("a second press completes the range unless it's on an earlier day, and the next press starts over", () => {
  const presses = ["2025-03-10", "2025-03-05", "2025-03-08", "2025-03-09"];
  const picked = presses.reduce<[string, string][]>(
    (all, day) => [...all, brelPickRangeDay(...(all.at(-1) ?? ["", ""]), day)],
    [],
  );
  expect(picked).toEqual([
    ["2025-03-10", ""],
    ["2025-03-05", ""],
    ["2025-03-05", "2025-03-08"],
    ["2025-03-09", ""],
  ]);
  const marks = brelRangeMarks("2025-03-05", "2025-03-07", { at: "edge" }, { at: "middle" });
  expect(marks).toEqual({
    "2025-03-05": { at: "edge", startingDay: true },
    "2025-03-06": { at: "middle" },
    "2025-03-07": { at: "edge", endingDay: true },
  });
  expect(Object.values(brelRangeMarks("2025-03-05", "", {}, {}))).toEqual([
    { startingDay: true, endingDay: true },
  ]);
});

test("a refunded top-up is hidden until the history has been loaded back to its date", () => {
  const loaded = [tx({ id: "a" }), tx({ id: "b", occurred_at: "2025-03-03T00:00:00Z" })];
  const refund = (id: string, day: string) => ({ id, status: 6, created_at: `${day}T00:00:00Z` });
  const intents = [refund("new", "2025-03-04"), refund("old", "2025-03-01")];
  const idsWith = (hasMore: boolean) =>
    withRefunds(loaded, intents, { range: {}, symbol: "TOVI", hasMore }).map(({ id }) => id);
  expect(idsWith(true)).toEqual(["a", "new", "b"]);
  expect(idsWith(false)).toEqual(["a", "new", "b", "old"]);
});
