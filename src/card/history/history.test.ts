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
    "the code wins over the text",
    { status_code: 6, status: "completed" },
    "txStatus.failed",
    "failed",
  ],
  [
    "code 0 leaves it to the text",
    { status_code: 0, status: "unknown" },
    "txStatus.unknown",
    "pending",
  ],
  [
    "an unknown code, too",
    { status_code: 12, status: "completed" },
    "txStatus.completed",
    "settled",
  ],
  [
    "a refund of a top-up has failed",
    { type: "topup", status_code: 5 },
    "txStatus.refunded",
    "failed",
  ],
  [
    "of a withdrawal it has not",
    { type: "withdrawal", status_code: 5 },
    "txStatus.refunded",
    "settled",
  ],
  [
    "a declined purchase",
    { ...purchase(" Advice "), status: "completed" },
    "txStatus.failed",
    "failed",
  ],
  ["a purchase that came back", purchase("refund"), "txEvent.refund", "settled"],
  ["an unknown event", { ...purchase("other"), status: "voided" }, "txStatus.voided", "failed"],
])("%s", (_, members, key, tone) => {
  expect(txStatus(tx(members))).toMatchObject({ key: `card:${key}`, tone });
});

test("an unknown status is the service's own word", () => {
  expect(txStatus(tx({ status: "toString" }))).toEqual({ word: "toString", tone: "pending" });
});

test.each([
  [{ amount: "-12.50", total_amount: "13.10" }, "-13.10"],
  [{ amount: "5" }, "+5"],
  [{ amount: "+5" }, "+5"],
  [{ amount: "-4.50" }, "-4.50"],
  [{ amount: "0" }, "+0"],
])("%j shows as %s", (members, text) => expect(txDisplayAmount(tx(members))).toBe(text));

test("what was not charged, and a name of blanks", () => {
  expect([txNotCharged(tx(purchase("failed"))), txNotCharged(tx(purchase("clearing")))]).toEqual([
    true,
    false,
  ]);
  expect(txTopupRefunded(tx({ type: "topup", status_code: 5 }))).toBe(true);
  expect(txTitleMerchant(tx({ details: { external: { merchant_name: "  " } } }))).toBeUndefined();
});

test("a range reaches from the first to the last microsecond of its days, in any order", () => {
  const range = brelHistoryRange("2025-03-05", "2025-03-10");
  expect(brelHistoryRange("2025-03-10", "2025-03-05")).toEqual(range);
  expect(range.to).toMatch(/\.999999Z$/);
  const first = new Date("2025-03-05T00:00:00").getTime();
  const last = new Date("2025-03-11T00:00:00").getTime() - 1;
  const isIn = (time: number) => inBrelHistoryRange(new Date(time).toISOString(), range);
  expect([first - 1, first, last, last + 1].map(isIn)).toEqual([false, true, true, false]);
  expect(brelHistoryRange("", "")).toEqual({});
});

test("days are picked one after the other", () => {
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

test("a top-up that came back waits until paging has reached it", () => {
  const loaded = [tx({ id: "a" }), tx({ id: "b", occurred_at: "2025-03-03T00:00:00Z" })];
  const refund = (id: string, day: string) => ({ id, status: 6, created_at: `${day}T00:00:00Z` });
  const intents = [refund("new", "2025-03-04"), refund("old", "2025-03-01")];
  const idsWith = (hasMore: boolean) =>
    withRefunds(loaded, intents, { range: {}, symbol: "TOVI", hasMore }).map(({ id }) => id);
  expect(idsWith(true)).toEqual(["a", "new", "b"]);
  expect(idsWith(false)).toEqual(["a", "new", "b", "old"]);
});
