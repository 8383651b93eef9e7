import { storage } from "@/base/storage/storage";
import { depositRecorder, legacyDepositRecorder } from "./depositRecorder";
import { useBridgeOrdersStore } from "./useBridgeOrdersStore";
import { useDepositNoteStore } from "./useDepositNoteStore";

const payer = { payer: "kel1", networkMode: "MAIN_NET" };
const bytes = (txid: string) => ({ txid, signedTransactionData: `bytes of ${txid}` });
const notes = () => useDepositNoteStore.getState().notes;

/** Both kinds of accounts, with the first payment of an order written down. */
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
  "while an order is being paid no second payment is written down, and none takes the first one's note: %s",
  async (kind) => {
    const settle = await FIRST[kind](kind);
    const noted = notes();
    const second = depositRecorder(kind, payer);
    await expect(second.save(bytes("second"))).rejects.toThrow("still unconfirmed");
    await second.settle("second", "never sent");
    const third = legacyDepositRecorder(kind, payer);
    await expect(third.save()).rejects.toThrow("still unconfirmed");
    await third.settle(undefined, "never sent");
    expect(notes()).toEqual(noted);

    await settle("never sent");
    expect(notes()).toEqual([]);
    await second.save(bytes("second"));
    await second.settle("second", "never sent");
  },
);

test("nor is one of an order that has been paid since it was checked", async () => {
  await useBridgeOrdersStore.persist.whenLoaded();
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
  await expect(depositRecorder("paid", payer).save(bytes("second"))).rejects.toThrow(
    "still unconfirmed",
  );
  expect(notes()).toEqual([]);
});

test("a payment that can't be written down leaves no note", async () => {
  jest.spyOn(console, "error").mockReturnValue();
  await useDepositNoteStore.persist.whenLoaded();
  jest.spyOn(storage, "setItem").mockRejectedValueOnce(new Error("disk full"));
  const recorder = depositRecorder("full", payer);
  await expect(recorder.save(bytes("first"))).rejects.toThrow("disk full");
  expect(notes()).toEqual([]);
});
