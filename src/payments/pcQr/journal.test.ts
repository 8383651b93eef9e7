import { secureStore } from "@/platform/secureStore";
import { sampleOrder } from "../../../tools/test/sampleOrder";
import { createPcQrPaymentStore, PC_QR_JOURNAL_KEY } from "./journal";
import { isPcQrPaymentLocked, pcQrPaymentKey, type PcQrPaymentRecord } from "./record";

const TXID = "ab".repeat(32);
const TOKEN = "secret!";

/** A device whose storage can fail. */
function device() {
  const texts = new Map<string, string>();
  const state = { isFull: false };
  const open = async (isReadable = true) => {
    const journal = createPcQrPaymentStore({
      getItem: async (name) => texts.get(name) ?? null,
      setItem: async (name, text) => {
        if (state.isFull) throw new Error("full");
        texts.set(name, text);
      },
    });
    if (isReadable) await journal.hydrate();
    return journal;
  };
  return { texts, state, open };
}
const stageOf = (journal: Awaited<ReturnType<ReturnType<typeof device>["open"]>>) =>
  Object.values(journal.getState().records).map(({ stage, txid }) => [stage, txid]);

test("once its payment has begun, an order stays locked, even after a restart", async () => {
  const { open, texts } = device();
  const journal = await open();
  const order = sampleOrder();
  const key = pcQrPaymentKey(order);
  await journal.remember(order, TOKEN);
  expect(texts.get(PC_QR_JOURNAL_KEY)).not.toContain(TOKEN);
  await journal.beginBroadcast(key, TXID);

  const reopened = await open();
  expect(stageOf(reopened)).toEqual([["sending", TXID]]);
  await expect(reopened.remember(sampleOrder(), TOKEN)).rejects.toThrow("SCAN_ALREADY_SUBMITTED");
  await expect(reopened.beginBroadcast(key, TXID)).rejects.toThrow("SCAN_ALREADY_SUBMITTED");
  await reopened.recordOutcome(key, TXID, "unknown");
  await reopened.recordOutcome(key, TXID, "submitted");
  await reopened.recordOutcome(key, TXID, "unknown");
  expect(stageOf(reopened)).toEqual([["submitted", TXID]]);
  expect((await reopened.restore(key)).notificationToken).toBe(TOKEN);
});

test.each<[string, Parameters<typeof sampleOrder>[0], string | undefined]>([
  [
    "other accounts can't pay it",
    { account: "kel1b", session: "2", payment: "2" },
    "SCAN_ALREADY_SUBMITTED",
  ],
  [
    "another order with its payment ID is refused",
    { order: "M-2", session: "2" },
    "SCAN_ALREADY_SUBMITTED",
  ],
  ["an unrelated order is accepted", { order: "M-2", session: "2", payment: "2" }, undefined],
])("while an order is locked, %s", async (_, change, code) => {
  const journal = await device().open();
  const order = sampleOrder();
  await journal.remember(order, TOKEN);
  await journal.beginBroadcast(pcQrPaymentKey(order), TXID);
  const result = await journal.remember(sampleOrder(change), TOKEN).catch(String);
  expect(result).toEqual(code ? expect.stringContaining(code) : undefined);
});

test("a QR code's order and price can't change, but a new code for the same order replaces the old one", async () => {
  const journal = await device().open();
  const first = sampleOrder();
  await journal.remember(first, TOKEN);
  const { quote } = first.snapshot;
  const dearer = { quote: { ...quote, amount: "2", amountRaw: "20000000" } };
  await expect(journal.remember(sampleOrder({ snapshot: dearer }), TOKEN)).rejects.toThrow(
    "SCAN_ORDER_CHANGED",
  );
  await expect(journal.remember(sampleOrder({ order: "M-2" }), TOKEN)).rejects.toThrow(
    "SCAN_ALREADY_SUBMITTED",
  );
  await journal.remember(sampleOrder({ session: "2", payment: "2", createdAt: 9 }), TOKEN);
  const records = Object.values(journal.getState().records);
  expect(records.map(({ snapshot, createdAt }) => [snapshot.paymentId.at(-1), createdAt])).toEqual([
    ["2", 1],
  ]);
});

test.each<[string, (order: PcQrPaymentRecord) => PcQrPaymentRecord, string, string]>([
  ["its quote has expired", () => sampleOrder({ minutes: -5 }), TXID, "SCAN_ORDER_EXPIRED"],
  [
    "it's marked as expired",
    (order) => ({ ...order, stage: "expired" }),
    TXID,
    "SCAN_ORDER_EXPIRED",
  ],
  [
    "the transaction ID is in capitals",
    (order) => order,
    TXID.toUpperCase(),
    "SCAN_STORAGE_UNAVAILABLE",
  ],
])("an order can't be paid if %s", async (_, change, txid, code) => {
  const journal = await device().open();
  const order = change(sampleOrder());
  await journal.remember(order, TOKEN);
  await expect(journal.beginBroadcast(pcQrPaymentKey(order), txid)).rejects.toThrow(code);
  expect(Object.values(journal.getState().records).some(isPcQrPaymentLocked)).toBe(false);
});

test("an order can't be paid after the user has left, or without the merchant's token", async () => {
  const journal = await device().open();
  const order = sampleOrder();
  const key = pcQrPaymentKey(order);
  await expect(journal.remember(order, "a b")).rejects.toThrow("SCAN_STORAGE_UNAVAILABLE");
  await journal.remember(order, TOKEN);
  await expect(journal.beginBroadcast(key, TXID, () => false)).rejects.toThrow(
    "SCAN_ORDER_CHANGED",
  );
  jest.spyOn(secureStore, "getItem").mockResolvedValueOnce(null);
  await expect(journal.beginBroadcast(key, TXID)).rejects.toThrow("SCAN_STORAGE_UNAVAILABLE");
  expect(stageOf(journal)).toEqual([["prepared", undefined]]);
});

test.each([
  ["invalid JSON", "{"],
  ["another version", '{"version":2,"records":{}}'],
  ["a record under the wrong key", JSON.stringify({ version: 1, records: { a: sampleOrder() } })],
  [
    "one damaged record",
    JSON.stringify({
      version: 1,
      records: { [pcQrPaymentKey(sampleOrder())]: { ...sampleOrder(), stage: "sending" } },
    }),
  ],
])("a journal with %s blocks all payments and isn't overwritten", async (_, text) => {
  const { open, texts } = device();
  texts.set(PC_QR_JOURNAL_KEY, text);
  const journal = await open(false);
  await expect(journal.hydrate()).rejects.toThrow("SCAN_STORAGE_UNAVAILABLE");
  await expect(journal.remember(sampleOrder(), TOKEN)).rejects.toThrow("SCAN_STORAGE_UNAVAILABLE");
  expect(journal.getState()).toMatchObject({ hydrated: false, hydrationError: true });
  expect(texts.get(PC_QR_JOURNAL_KEY)).toBe(text);
  texts.delete(PC_QR_JOURNAL_KEY);
  await journal.hydrate();
  expect(journal.getState().hydrated).toBe(true);
});

test("a payment that can't be saved doesn't begin, and can be retried after the journal is reloaded", async () => {
  const { open, state } = device();
  const journal = await open();
  const order = sampleOrder();
  await journal.remember(order, TOKEN);
  state.isFull = true;
  const key = pcQrPaymentKey(order);
  await expect(journal.beginBroadcast(key, TXID)).rejects.toThrow("SCAN_STORAGE_UNAVAILABLE");
  await expect(journal.restore(key)).rejects.toThrow("SCAN_STORAGE_UNAVAILABLE");
  state.isFull = false;
  await journal.hydrate();
  await journal.beginBroadcast(key, TXID);
  expect(stageOf(journal)).toEqual([["sending", TXID]]);
});

test("a delivered notice stays delivered, and a notice of a submitted payment replaces one with an unknown outcome", async () => {
  const journal = await device().open();
  const order = sampleOrder();
  const key = pcQrPaymentKey(order);
  const receivedAt = "2026-01-01T00:00:00Z";
  const noticeOf = () => journal.getState().records[key]?.notification;
  await journal.remember(order, TOKEN);
  await journal.beginBroadcast(key, TXID);
  await journal.recordOutcome(key, TXID, "unknown");
  await journal.recordNotification(key, TXID, {
    outcome: "unknown",
    status: "pending",
    attempts: 3,
  });
  await journal.recordOutcome(key, TXID, "unknown");
  expect(noticeOf()?.attempts).toBe(3);
  await journal.recordOutcome(key, TXID, "submitted");
  expect(noticeOf()).toEqual({ outcome: "submitted", status: "pending" });
  await expect(
    journal.recordNotification(key, TXID, { outcome: "unknown", status: "pending" }),
  ).rejects.toThrow("SCAN_ORDER_CHANGED");
  const delivered = { outcome: "submitted", status: "delivered", receivedAt } as const;
  await journal.recordNotification(key, TXID, delivered);
  await journal.recordNotification(key, TXID, { outcome: "submitted", status: "pending" });
  expect(noticeOf()).toEqual(delivered);
});
