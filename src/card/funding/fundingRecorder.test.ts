import { useBrelCardStore } from "../client/useBrelCardStore";
import { markFundingArrived, fundingRecorder, type FundingKey } from "./fundingRecorder";
import { depositFor, depositsIn, REFUND_LOCK_MS } from "./fundingState";

const recorderOf = (intentId: string, fundingKey: FundingKey = "remitFunding") =>
  fundingRecorder({
    fundingKey,
    intentId,
    accountAddress: "kel1",
    subUnits: () => "500",
  });
const bytes = (txid: string) => ({ txid, signedTransactionData: `bytes of ${txid}` });
const recordOf = (id: string) => depositFor({ id }, useBrelCardStore.getState().remitFunding);

beforeEach(async () => {
  await useBrelCardStore.persist.whenLoaded();
  useBrelCardStore.getState().setRemitFunding();
});
afterEach(() => jest.restoreAllMocks());

test.each(["submitted", "unknown"] as const)(
  "an intent can't be paid again for five minutes after a deposit whose outcome is %s",
  async (outcome) => {
    const first = recorderOf("1");
    await first.save(bytes("a"));
    const second = recorderOf("1");
    const refused = async () => {
      const noted = recordOf("1");
      await expect(second.save(bytes("b"))).rejects.toThrow("still unconfirmed");
      await second.settle("b", "never sent");
      expect(recordOf("1")).toEqual(noted);
    };
    await refused();
    await first.settle("a", outcome);
    await refused();
    jest.spyOn(Date, "now").mockReturnValue(Date.now() + REFUND_LOCK_MS + 1);
    await second.save(bytes("b"));
    expect(recordOf("1")).toMatchObject({ txid: "b", isOpen: true });
  },
);

test("an intent can't be paid again right after its deposit, even if two others were paid since", async () => {
  for (const id of ["1", "2", "3"]) {
    await recorderOf(id).save(bytes(id));
    await recorderOf(id).settle(id, "submitted");
  }
  await expect(recorderOf("1").save(bytes("again"))).rejects.toThrow("still unconfirmed");
});

test("a deposit that was never sent doesn't block another one", async () => {
  await recorderOf("1").save(bytes("a"));
  await recorderOf("1").settle("a", "never sent");
  await recorderOf("1").save(bytes("b"));
  expect(recordOf("1")).toMatchObject({ txid: "b" });
});

test("a deposit with an unknown outcome stays on record while other intents are paid", async () => {
  await recorderOf("1").save(bytes("a"));
  await recorderOf("2").save(bytes("b"));
  await recorderOf("1").settle("a", "unknown");
  await recorderOf("2").settle("b", "submitted");
  await recorderOf("3").save(bytes("c"));
  await recorderOf("3").settle("c", "never sent");
  expect(recordOf("1")).toMatchObject({ txid: "a", isOpen: true });
  expect(recordOf("2")).toMatchObject({ txid: "b", isOpen: undefined });
  expect(recordOf("3")).toBeUndefined();
  await expect(recorderOf("1").save(bytes("d"))).rejects.toThrow("still unconfirmed");

  markFundingArrived("remitFunding", "a");
  expect(recordOf("1")).toMatchObject({ txid: "a", isOpen: undefined });
  expect(recordOf("2")).toMatchObject({ txid: "b" });
});

test("a top-up only stays on record while its outcome is unknown", async () => {
  const pay = async (txid: string, outcome: "submitted" | "unknown") => {
    const recorder = recorderOf(`for ${txid}`, "topupFunding");
    await recorder.save(bytes(txid));
    await recorder.settle(txid, outcome);
    return recorder;
  };
  const lost = await pay("a", "unknown");
  await pay("b", "submitted");
  await pay("c", "submitted");
  const { topupFunding } = useBrelCardStore.getState();
  expect(depositsIn(topupFunding).map(({ txid }) => txid)).toEqual(["a"]);
  await lost.settle("a", "submitted");
  expect(useBrelCardStore.getState().topupFunding).toBeUndefined();
});
