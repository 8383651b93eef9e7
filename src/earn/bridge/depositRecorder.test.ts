/*
 * Checks that an order never gets a second payment while an earlier one may still go through. The
 * recorders share two stores: a note holds the order's place from `save` until `settle`, and a
 * submitted payment's txid then moves to the order itself. Either of them makes a later `save`
 * fail.
 */
import { storage } from "@/base/storage/storage";
import { depositRecorder, legacyDepositRecorder } from "./depositRecorder";
import { useBridgeOrdersStore } from "./useBridgeOrdersStore";
import { useDepositNoteStore } from "./useDepositNoteStore";

const payer = { payer: "kel1", networkMode: "MAIN_NET" };
const bytes = (txid: string) => ({ txid, signedTransactionData: `bytes of ${txid}` });
const notes = () => useDepositNoteStore.getState().notes;

/** For each kind of account: saves an order's first payment, and returns a function that settles it. */
const FIRST = {
  today: async (orderId: string) => {
    const recorder = depositRecorder(orderId, payer);
    await recorder.save(bytes("first"));
    return (outcome: "submitted" | "never sent") => recorder.settle("first", outcome);
  },
  legacy: async (orderId: string) => {
    const recorder = legacyDepositRecorder(orderId, payer);
    await recorder.save();
    return (outcome: "submitted" | "never sent") =>
      recorder.settle(outcome === "submitted" ? "first" : undefined, outcome);
  },
};

afterEach(() => jest.restoreAllMocks());

test.each(["today", "legacy"] as const)(
  "until an order's first payment is settled, a second one can't be saved, and can't remove the first one's note (account type: %s)",
  async (kind) => {
    const settle = await FIRST[kind](kind);
    const noted = notes();
    const second = depositRecorder(kind, payer);
    await expect(second.save(bytes("second"))).rejects.toThrow("still unconfirmed");
    // Refused payments are settled too. This one is ignored because its txid isn't the note's, and
    // the legacy one below because its own `save` never succeeded.
    await second.settle("second", "never sent");
    const third = legacyDepositRecorder(kind, payer);
    await expect(third.save()).rejects.toThrow("still unconfirmed");
    await third.settle(undefined, "never sent");
    expect(notes()).toEqual(noted);

    await settle("never sent");
    expect(notes()).toEqual([]);
    // With the first payment settled as never sent, the same recorder that was refused before can
    // now save.
    await second.save(bytes("second"));
    await second.settle("second", "never sent");
  },
);

test("an order can't be paid again after its payment was submitted", async () => {
  await useBridgeOrdersStore.persist.whenLoaded();
  // The order must exist, since `settle` can record the txid only on an order it finds in the
  // store.
  useBridgeOrdersStore.getState().addOrder({
    orderId: "paid",
    direction: "KELV_TO_WKELV",
    amount: "1",
    depositAddress: "kel2",
    norvaneAddress: "kel1",
    vexaAddress: "0xab",
    networkMode: "MAIN_NET",
    createdAt: 0,
    txHash: "",
    status: "pending",
    statusUpdatedAt: 0,
  });
  const settle = await FIRST.today("paid");
  await settle("submitted");
  expect(notes()).toEqual([]);
  // The note is already gone, so it's the txid on the order that blocks this payment.
  await expect(depositRecorder("paid", payer).save(bytes("second"))).rejects.toThrow(
    "still unconfirmed",
  );
  expect(notes()).toEqual([]);
});

test("a payment that can't be saved leaves no note", async () => {
  jest.spyOn(console, "error").mockReturnValue();
  await useDepositNoteStore.persist.whenLoaded();
  // Only one write fails, the one that saves the note. The error must reach the caller, so that
  // the payment isn't sent without a record.
  jest.spyOn(storage, "setItem").mockRejectedValueOnce(new Error("disk full"));
  const recorder = depositRecorder("full", payer);
  await expect(recorder.save(bytes("first"))).rejects.toThrow("disk full");
  // The note must also disappear from memory, or it would block the next attempt to pay this
  // order.
  expect(notes()).toEqual([]);
});
