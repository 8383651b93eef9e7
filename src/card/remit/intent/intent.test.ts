import type { BrelRemitIntentRecord } from "../../client/remitCalls";
import type { BrelFundingRecord } from "../../client/useBrelCardStore";
import { fundingOf, type TokenHistory } from "../../funding/fundingState";
import { remitIntentPhase, senderIdExpired, type RemitFundingState } from "./intentPhase";

const NOW = Date.UTC(2026, 11, 26);
const LOCK = 300_000;
const MINUTE = 60_000;

const own = (age: number, more: Partial<BrelFundingRecord> = {}): BrelFundingRecord => ({
  intentId: "1",
  subUnits: "1835",
  at: NOW - age,
  txid: "t",
  ...more,
});
const other = { ...own(0), intentId: "2" };
const past = { expires_at: new Date(NOW - 1).toISOString() };

test.each<
  [
    string,
    Partial<BrelRemitIntentRecord>,
    BrelFundingRecord | undefined,
    RemitFundingState | undefined,
    string,
  ]
>([
  [
    "it was sent, whatever else is known",
    { status: 2, deposit_detected: true },
    own(0),
    undefined,
    "sent",
  ],
  [
    "the service has the deposit",
    { deposit_detected: true, ...past },
    undefined,
    undefined,
    "depositDetected",
  ],
  ["a young deposit", {}, own(LOCK - 1), undefined, "depositSent"],
  ["nobody has seen it in time", {}, own(LOCK), undefined, "awaitingDeposit"],
  ["nobody has seen it, and it is too late", past, own(LOCK), undefined, "expired"],
  ["an old deposit without a block", past, own(10 * MINUTE), "pending", "depositSent"],
  ["an old deposit in a block", past, own(10 * MINUTE), "confirmed", "depositConfirmed"],
  ["another device has paid", { funded_at: "x" }, other, undefined, "depositSent"],
  [
    "its mark doesn't hold back one's own",
    { funded_at: "x" },
    own(10 * MINUTE),
    undefined,
    "awaitingDeposit",
  ],
  [
    "the very moment",
    { expires_at: new Date(NOW).toISOString() },
    undefined,
    undefined,
    "awaitingDeposit",
  ],
])("%s", (_, members, funding, state, phase) => {
  expect(remitIntentPhase({ id: "1", status: 1, ...members }, funding, state, NOW)).toBe(phase);
});

describe("a deposit that the history doesn't show", () => {
  const stateOf = (record: BrelFundingRecord, given: TokenHistory, isPayerCurrent = true) =>
    fundingOf({ record, history: given, isPayerCurrent, now: NOW, waitsForHistory: true }).state;
  const old = own(6 * MINUTE);
  const history = { rows: [], answeredAt: NOW, hasMore: false };
  test.each([
    ["is nowhere, says its payer's history", history, true, undefined],
    ["may be in another account's", history, false, "pending"],
    [
      "may come with the next answer",
      { ...history, answeredAt: NOW - 2 * MINUTE },
      true,
      "pending",
    ],
    ["may be there when the history can be had", { ...history, answeredAt: 0 }, true, "pending"],
  ])("%s", (_, given, isPayerCurrent, state) => {
    expect(stateOf(old, given, isPayerCurrent)).toBe(state);
  });

  test("is found by its txid, and by its amount only without one", () => {
    const transfer = { operation: "transfer", sendAmount: "2000", recvAmount: "165" };
    const row = { txId: "x", timestamp: (NOW - 6 * MINUTE) / 1000, blockHeight: 7, nvt: transfer };
    const rows = [row];
    expect(stateOf(old, { ...history, rows })).toBeUndefined();
    expect(stateOf({ ...old, txid: undefined }, { ...history, rows })).toBe("confirmed");
    expect(stateOf({ ...old, txid: "x" }, { ...history, rows })).toBe("confirmed");
  });
});

test("a document expires when its time has passed, and never when that can't be read", () => {
  const sender = { set: true, id_expires_at: new Date(NOW - 1).toISOString() };
  expect(senderIdExpired(sender, NOW)).toBe(true);
  expect(senderIdExpired({ ...sender, set: false }, NOW)).toBe(false);
  expect(senderIdExpired({ ...sender, id_expires_at: "soon" }, NOW)).toBe(false);
});
