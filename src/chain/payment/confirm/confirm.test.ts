/*
 * Checks how payments are counted and remembered, how a memo's fields are turned into text, and
 * how the amounts of a summary add up. Most of the store tests write through the store's own
 * actions and read the result back, against a fixed clock. One loads a second copy of the store
 * from prepared storage instead, to see what it makes of damaged data.
 */
import type { SubUnits } from "@/base/amounts/kelv";
import { bytesToBase64 } from "@/base/encoding/base64";
import { storage } from "@/base/storage/storage";
import { memoEntries, memoSummary } from "./memoEntries";
import { amountTexts } from "./paymentSummary";
import { useTransactionRecordStore } from "./useTransactionRecordStore";
import type * as StoreModule from "./useTransactionRecordStore";

const NOW = 1_700_000_000_000;
// The tests share one store, so it's emptied before each of them. With the clock fixed, a
// payment's age is exact to the millisecond.
beforeEach(() => {
  jest.spyOn(Date, "now").mockReturnValue(NOW);
  useTransactionRecordStore.setState({ latestRecord: null, recentTransactions: [] });
});

/** "Ann>Xia 5@300" means that Ann paid Xia 5, 300 ms ago. */
function pay(payment: string) {
  // Without "@", the age falls back to 0, so the payment is made at `NOW`.
  const [, shortAddress = "", recipientAddress = "", amount = "", ago = "0"] =
    /^(.*?)>(.*?) (\d+)(?:@(\d+))?$/.exec(payment) ?? [];
  useTransactionRecordStore.getState().addRecentTransaction({
    shortAddress,
    networkMode: "MAIN_NET",
    recipientAddress,
    amount,
    timestamp: NOW - Number(ago),
  });
}

// Payments are added in the order listed, so the last one is the newest. An age of 300000 ms is
// exactly five minutes and still counts, while 300001 doesn't.
test.each([
  ["none so far", [], 0],
  ["two, with another account's in between", ["Ann>Xia 5", "Bo>Yan 7", "Ann>Xia 5"], 2],
  ["none since the amount changed", ["Ann>Xia 5", "Ann>Xia 6"], 0],
  ["none since the recipient changed", ["Ann>Xia 5", "Ann>xia 5"], 0],
  ["only those of the last five minutes", ["Ann>Xia 5@300001", "Ann>Xia 5@300000"], 1],
  ["at most the 50 that are kept", Array.from({ length: 51 }, () => "Ann>Xia 5"), 50],
])("identical payments in a row are counted: %s", (_, payments, count) => {
  payments.forEach(pay);
  const { getConsecutiveIdenticalCount } = useTransactionRecordStore.getState();
  expect(getConsecutiveIdenticalCount("Ann", "MAIN_NET", "Xia", "5")).toBe(count);
  expect(getConsecutiveIdenticalCount("Ann", "TEST_NET_2", "Xia", "5")).toBe(0);
});

test("a payment counts as new only for the account that made it, and only if it's later than the given time", () => {
  const store = useTransactionRecordStore.getState();
  store.addTransactionRecord({ shortAddress: "Ann", networkMode: "MAIN_NET", timestamp: 5 });
  expect(store.hasNewTransactionsSince("Ann", "MAIN_NET", 4)).toBe(true);
  expect(store.hasNewTransactionsSince("Ann", "MAIN_NET", 5)).toBe(false);
  expect(store.hasNewTransactionsSince("Bo", "MAIN_NET", 4)).toBe(false);
});

test.each([
  ["aren't a list", null, 0],
  ["include damaged ones", [null, { shortAddress: "Ann" }], 1],
])("the store can still be loaded if the saved payments %s", async (_, damage, count) => {
  const sound = { shortAddress: "Ann", networkMode: "MAIN_NET", timestamp: NOW };
  // `null` stays null here, which gives the first case its value that isn't a list. In the second,
  // a sound payment follows the damaged ones and must survive them.
  const recentTransactions = damage && [
    ...damage,
    { ...sound, recipientAddress: "Xia", amount: "5" },
  ];
  const saved = { state: { latestRecord: 7, recentTransactions }, version: 0 };
  await storage.setItem("transaction-record-storage", JSON.stringify(saved));
  let opened!: typeof StoreModule;
  // The store imported above already exists, so a fresh copy of the module is needed to load what
  // was just saved.
  jest.isolateModules(() => (opened = require("./useTransactionRecordStore")));
  const store = opened.useTransactionRecordStore;
  await store.persist.whenLoaded();
  const { getConsecutiveIdenticalCount, latestRecord } = store.getState();
  expect(getConsecutiveIdenticalCount("Ann", "MAIN_NET", "Xia", "5")).toBe(count);
  expect(latestRecord).toBeNull();
});

const memo = (text: string) => bytesToBase64(new TextEncoder().encode(text));

test.each([
  [
    "JSON after a header",
    '\u0001{"Action":"bridge","value":"2.5","to":{"a":1}}',
    ["Action: bridge", "value: 25000000 (2.5 KELV)", 'to: {"a":1}'],
    "Action: bridge • value: 25000000 (2.5 KELV)",
  ],
  ["a value that isn't decimal", '{"value":"0x5"}', ["value: 0x5"], "value: 0x5"],
  ["a value that isn't a string", '{"value":5}', ["value: 5"], "value: 5"],
  ["neither an action nor a value", '{"note":"x","more":"y"}', ["note: x", "more: y"], "note: x"],
  ["plain text", "rent for May", [], ""],
  ["invalid JSON", '{"value":', [], ""],
])("the right entries are shown for a memo with %s", (_, text, lines, summary) => {
  const entries = memoEntries(memo(text));
  expect(entries.map((entry) => `${entry.key}: ${entry.text}`)).toEqual(lines);
  expect(memoSummary(entries)).toBe(summary);
});

test.each([
  ["0.0321", "321000", "0.0321", "0.0521 KELV"],
  ["0.1234567", "1234567", "0.1234567", "0.1434567 KELV"],
  ["12345.5", "123455000000", "12,345.5", "12,345.52 KELV"],
])(
  "the amount, fee, and total of a payment of %s KELV add up",
  (amount, subUnits, shown, total) => {
    // In the first row, 321000 + 200000 = 521000 sub-units, which is 0.0521 KELV. In the second,
    // the total keeps all seven fraction digits of the amount.
    const texts = amountTexts({
      amount,
      gasFee: "200000" as SubUnits,
      receiveAddress: { address: "a" },
      sendValue: { address: "a", amount: subUnits as SubUnits },
    });
    expect(texts).toEqual({ amount: shown, fee: "0.02 KELV", total });
  },
);
