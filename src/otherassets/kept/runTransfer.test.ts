// Runs kept transfers on a fake chain, which is just a list of transaction IDs.
import { BroadcastError } from "../chains/keptBroadcast";
import { setDependencies } from "@/base/dependencies/dependencies";
import { storage } from "@/base/storage/storage";
import type {
  ChainBroadcaster,
  Finding,
  KeptTransfer,
  SignedTransfer,
  TransferRepository,
} from "./keptTransfer";
import {
  giveUpTransfer,
  checkTransfer,
  removeKeptTransfer,
  runTransfer,
  type SigningTerms,
  type TransferRun,
} from "./runTransfer";
import { keptTransfers } from "./transferRepositories";
import { unsettledTransfers, useUnsettledTransferStore } from "./useUnsettledTransferStore";

/**
 * Joined with bars, these three values give "MAIN_NET|bitcoin|bc1qme", the key under which the
 * tests below read and plant saved records.
 */
const me = { networkMode: "MAIN_NET", network: "bitcoin", address: "bc1qme" };

/** Accepts every transfer unless told otherwise. */
function fakeChain(change: Partial<ChainBroadcaster> = {}) {
  const taken: string[] = [];
  // Each broadcast uses up one entry. An Error rejects without the chain taking the transfer,
  // "lost" takes it but still reports a failure, and undefined or an empty queue accepts it.
  const answers: (Error | "lost" | undefined)[] = [];
  // While this is set, it overrides what `taken` would say, for all transfers alike.
  let finding: Finding | Error | undefined;
  const broadcaster: ChainBroadcaster = {
    expires: false,
    blocksNext: true,
    checkStatus: async ({ id, earlier = [] }) => {
      if (finding instanceof Error) throw finding;
      if (finding) return finding;
      // The newest ID is tried first, then the earlier ones, so a payment counts as found even if
      // a replaced attempt is the one that the chain has.
      const found = [id, ...earlier.map((one) => one.id)].find((one) => taken.includes(one));
      return found ? { state: "known", id: found, isInBlock: true } : { state: "notFound" };
    },
    broadcast: async ({ id }) => {
      const answer = answers.shift();
      if (answer instanceof Error) throw answer;
      if (!taken.includes(id)) taken.push(id);
      // Thrown after the ID was added, so the chain has the transfer although the run can't know
      // it.
      if (answer === "lost") throw new BroadcastError("Fake", "transient", false);
    },
    ...change,
  };
  return {
    broadcaster,
    taken,
    /** Sets the results of the next broadcasts. */
    answer: (...next: typeof answers) => void answers.push(...next),
    /** Sets what all further status checks find. */
    show: (next?: typeof finding) => void (finding = next),
  };
}

/**
 * With `drop` set, a refusal of the very first broadcast ends the payment, as "dust" does below.
 * Without it, the record stays and the outcome remains open.
 */
const broadcastError = (reason: string, drop: boolean) =>
  new BroadcastError("Fake", reason, drop, reason);
/**
 * To the run this looks the same as "lost", with equal reason and `drop`, but the fake chain
 * throws it before adding the ID.
 */
const NEVER_ARRIVED = broadcastError("transient", false);

let signatures: SigningTerms[] = [];
/**
 * The number of signatures so far sets the ID, fee and input: the second call gives tx2 with fee
 * "2", spending coin2. If the terms name first inputs, the first of them is spent instead, which
 * makes the two transfers exclude each other.
 */
const sign = async (terms: SigningTerms): Promise<SignedTransfer> => {
  signatures.push(terms);
  const id = `tx${signatures.length}`;
  return {
    id,
    bytes: id,
    fee: String(signatures.length),
    outpoints: [terms.firstInputs?.[0] ?? `coin${signatures.length}`],
  };
};

/**
 * Calls that don't set a key are attempts at the same payment "a". `more` is spread last, so that
 * a test can also take signing away with `sign: undefined`.
 */
const pay = (broadcaster: ChainBroadcaster, more: Partial<TransferRun> = {}) =>
  runTransfer({ ...me, key: "a", broadcaster, sign, ...more });

/**
 * Reads the device's storage instead of the store's memory, to show what would survive a restart.
 */
const saved = async () =>
  JSON.parse((await storage.getItem("unsettled-transfer-store")) ?? "{}") as {
    state: { transfers: Record<string, Record<string, unknown>> };
  };

beforeEach(async () => {
  signatures = [];
  // Loading has to finish before the store is emptied, or a late load could bring saved records
  // back.
  await useUnsettledTransferStore.persist.whenLoaded();
  useUnsettledTransferStore.setState({ transfers: {} });
});
// This restores the clock, storage and console, but not what `setDependencies` changed. Tests that
// use it must put the repository back themselves.
afterEach(() => jest.restoreAllMocks());

test("a signed transfer is saved before it's checked, and checked before it's broadcast", async () => {
  const { broadcaster } = fakeChain();
  const steps: unknown[] = [];
  const outcome = await pay(
    {
      ...broadcaster,
      broadcast: async (transfer) => {
        steps.push(["broadcast", transfer.mayBeInFlight]);
        await broadcaster.broadcast(transfer);
      },
    },
    {
      check: async (id) =>
        steps.push(id, (await saved()).state.transfers["MAIN_NET|bitcoin|bc1qme"]),
      onPaid: ({ id, fee }) => steps.push(["onPaid", id, fee]),
    },
  );
  expect(outcome).toMatchObject({ kind: "sent", id: "tx1", fee: "1", isInBlock: false });
  // The saved record already says that the transfer may be in flight, so a run after a crash would
  // treat it as possibly broadcast. The broadcast itself still gets false, since nothing was sent
  // before it. In storage, the ID and bytes are named `txid` and `hex`.
  expect(steps).toEqual([
    "tx1",
    expect.objectContaining({ key: "a", txid: "tx1", hex: "tx1", fee: "1", mayBeInFlight: true }),
    ["broadcast", false],
    ["onPaid", "tx1", "1"],
  ]);
  expect(keptTransfers()).toEqual([]);
});

test.each(["save", "check", "sign"])(
  "if the %s step fails, nothing is sent and no record is left",
  async (step) => {
    const { broadcaster, taken } = fakeChain();
    const fail = async () => {
      throw new Error("no");
    };
    // Rejects a single write. Later writes reach the storage again.
    if (step === "save")
      jest.spyOn(storage, "setItem").mockRejectedValueOnce(new Error("disk full"));
    jest.spyOn(console, "error").mockImplementation(() => undefined);
    const outcome = await pay(broadcaster, step === "save" ? {} : { [step]: fail });
    expect(outcome).toMatchObject({ kind: "stopped", transfer: undefined });
    expect([taken, keptTransfers()]).toEqual([[], []]);
  },
);

test.each([
  ["signing is retried after a quick failure", 0, 3],
  ["signing isn't retried after a slow failure", 14_000, 1],
])("%s", async (_, lasts, tries) => {
  const { broadcaster, taken } = fakeChain();
  const start = Date.now();
  const failing = jest.fn(async () => {
    // Jest counts the current call already, so the first failure seems to take `lasts` ms. At
    // 14,000 that's too slow for another try, while at 0 the clock stands still and signing is
    // tried three times.
    jest.spyOn(Date, "now").mockReturnValue(start + lasts * failing.mock.calls.length);
    throw Object.assign(new Error("Bad gateway"), { status: 504 });
  });
  expect(await pay(broadcaster, { sign: failing })).toMatchObject({ kind: "stopped" });
  expect(failing).toHaveBeenCalledTimes(tries);
  expect(taken).toEqual([]);
});

test("nothing is signed while a feature's own kept transfers can't be loaded", async () => {
  const { broadcaster, taken } = fakeChain();
  const failure = new Error("Loading module failed");
  setDependencies({ transferRepository: () => Promise.reject(failure) });
  expect(await pay(broadcaster)).toEqual({ kind: "stopped", error: failure });
  setDependencies({ transferRepository: async () => unsettledTransfers });
  expect([signatures, taken]).toEqual([[], []]);
  expect(await pay(broadcaster)).toMatchObject({ kind: "sent" });
});

test("a feature's own kept transfer isn't signed again, even if the feature's code can't be loaded", async () => {
  const { broadcaster, taken } = fakeChain();
  const kept = { id: "tx0", key: "order 7", sender: me } as KeptTransfer;
  let all = [kept];
  // `all` reads the variable on each call, so emptying it at the end of the test also empties a
  // repository that is still referenced somewhere.
  const repository = {
    whenLoaded: async () => true,
    all: () => all,
    subscribe: () => () => undefined,
  } as unknown as TransferRepository;
  const failure = new Error("Loading module failed");
  setDependencies({ transferRepository: () => Promise.reject(failure) });
  const outcome = await pay(broadcaster, { key: "order 7", isOrder: true, repository });
  // Put back before the assertions, since a failing one would otherwise leave the rejecting
  // repository to the tests that follow.
  setDependencies({ transferRepository: async () => unsettledTransfers });
  all = [];
  // The error comes with the kept transfer, so the caller can tell that a payment already exists.
  expect(outcome).toEqual({ kind: "stopped", error: failure, transfer: kept });
  expect([signatures, taken]).toEqual([[], []]);
});

test("an order is paid only once, even after a restart and another transfer, until its record is removed", async () => {
  const { broadcaster, taken, answer } = fakeChain();
  answer("lost");
  const order = { key: "order 7", isOrder: true, data: { step: "deposit" } };
  expect(await pay(broadcaster, order)).toMatchObject({ kind: "unknown", transfer: { id: "tx1" } });

  // Stands in for a restart: the records are written out, read back as JSON and put into the store
  // again.
  await useUnsettledTransferStore.persist.flush();
  const { transfers } = (await saved()).state as unknown as ReturnType<
    typeof useUnsettledTransferStore.getState
  >;
  useUnsettledTransferStore.setState({ transfers });

  expect(await pay(broadcaster, { key: "plain" })).toMatchObject({ kind: "sent", id: "tx2" });
  const onPaid = jest.fn();
  // The second run can't sign at all, and still reports tx1 from its record. `onPaid` is called in
  // both runs, so a handler has to cope with repeats.
  for (const run of [{ onPaid }, { onPaid, sign: undefined }]) {
    expect(await pay(broadcaster, { ...order, ...run })).toMatchObject({
      kind: "sent",
      id: "tx1",
      isInBlock: true,
      transfer: { data: { step: "deposit" }, isSent: true },
    });
  }
  expect(onPaid).toHaveBeenCalledTimes(2);
  expect(taken).toEqual(["tx1", "tx2"]);

  // An ID that doesn't match leaves the record alone. Once it's removed with the right ID, the key
  // is free, and the same order would be signed and paid anew as tx3.
  await removeKeptTransfer({ ...me, key: order.key }, "another");
  expect(keptTransfers()).toHaveLength(1);
  await removeKeptTransfer({ ...me, key: order.key }, "tx1");
  expect(await pay(broadcaster, order)).toMatchObject({ kind: "sent", id: "tx3" });
});

test("a node's refusal is only final for the very first broadcast", async () => {
  const { broadcaster, taken, answer } = fakeChain();
  answer(broadcastError("dust", true));
  expect(await pay(broadcaster)).toMatchObject({
    kind: "failed",
    id: "tx1",
    error: { reason: "dust" },
  });
  expect(keptTransfers()).toEqual([]);

  // A refusal proves nothing if the transfer may have been broadcast before, so its replacement must spend the same
  // first output.
  answer(NEVER_ARRIVED, broadcastError("feeTooLow", true), broadcastError("feeTooLow", true));
  expect(await pay(broadcaster)).toMatchObject({ kind: "unknown" });
  const unknown = {
    kind: "unknown",
    error: { reason: "feeTooLow" },
    transfer: { isGivenUp: true },
  };
  // tx2 is broadcast again and refused. It may have arrived the first time, so it's given up
  // instead of being reported as failed.
  expect(await pay(broadcaster)).toMatchObject(unknown);
  // Without `sign`, tx2 can't be replaced, and the second refusal stays in the queue for the next
  // run.
  expect(await pay(broadcaster, { sign: undefined })).toMatchObject({ kind: "unknown" });
  expect(await pay(broadcaster)).toMatchObject(unknown);
  expect(await pay(broadcaster)).toMatchObject({ kind: "sent", id: "tx4" });
  // Skips the terms of tx1 and tx2. Both tx3 and tx4 had to spend coin2, the input of tx2, so at
  // most one of the three can go through.
  expect(signatures.slice(2)).toEqual([{ firstInputs: ["coin2"] }, { firstInputs: ["coin2"] }]);
  expect(taken).toEqual(["tx4"]);
});

test("if an earlier attempt goes through instead of its replacement, its own ID and fee are reported", async () => {
  const { broadcaster, taken, answer } = fakeChain();
  answer(broadcastError("conflict", false), NEVER_ARRIVED);
  await pay(broadcaster);
  expect(await pay(broadcaster)).toMatchObject({ kind: "unknown", transfer: { id: "tx2" } });
  // The replaced attempt turns up late. The run must report its fee of "1", not the "2" of tx2.
  taken.push("tx1");
  expect(await pay(broadcaster)).toMatchObject({ kind: "sent", id: "tx1", fee: "1" });
});

test("a replacement is never sent if both it and the earlier attempt could go through", async () => {
  const { broadcaster, taken, answer } = fakeChain();
  answer(broadcastError("conflict", false));
  await pay(broadcaster);
  // Drops the terms that the run passes, so the replacement spends coin2 while tx1 spends coin1.
  // Neither would rule out the other, so the run stays with tx1.
  const outcome = await pay(broadcaster, { sign: () => sign({}) });
  expect(outcome).toMatchObject({ kind: "unknown", transfer: { id: "tx1" } });
  expect(taken).toEqual([]);
});

test.each<[string, Finding | Error, object]>([
  ["the chain doesn't respond", new Error("offline"), { kind: "unknown" }],
  [
    "another one is pending in its place",
    { state: "notFound", isContested: true },
    { kind: "unknown" },
  ],
  [
    "it can never go through",
    { state: "dead", reason: "inputsSpent" },
    { kind: "failed", error: { reason: "inputsSpent" } },
  ],
  [
    "it failed in a block",
    { state: "failedInBlock", id: "tx1" },
    { kind: "failed", error: { reason: "failedInBlock" } },
  ],
])("a transfer isn't broadcast again if %s", async (_, finding, expected) => {
  const { broadcaster, taken, answer, show } = fakeChain();
  answer(NEVER_ARRIVED);
  await pay(broadcaster);
  show(finding);
  expect(await pay(broadcaster)).toMatchObject(expected);
  // No answers are queued by now, so a second broadcast would have been accepted and shown up
  // here.
  expect(taken).toEqual([]);
});

test("a transfer with an unknown outcome blocks the sender's others until it's given up", async () => {
  const { broadcaster, answer } = fakeChain({ givenUpAfter: 600_000 });
  answer(NEVER_ARRIVED);
  await pay(broadcaster, { isOrder: true });
  const held = await pay(broadcaster, { key: "b" });
  expect(held).toMatchObject({ kind: "stopped", error: { name: "PreviousTransferPendingError" } });
  // The argument is evaluated before the mock applies, so the clock jumps ahead by the full
  // `givenUpAfter`.
  jest.spyOn(Date, "now").mockReturnValue(Date.now() + 600_000);
  expect(await pay(broadcaster, { key: "b" })).toMatchObject({ kind: "sent" });
  // The new transfer spends the same first output as the given-up one, so only one of them can go through.
  expect(signatures.at(-1)).toEqual({ firstInputs: ["coin1"] });
  expect(keptTransfers()).toMatchObject([{ key: "a", isGivenUp: true }]);
});

test("a run removes another payment's record only if that payment is dead and doesn't belong to an order", async () => {
  const { broadcaster, answer, show, taken } = fakeChain();
  for (const key of ["plain", "order"]) {
    // A plain success would remove the record of "plain" at once. A lost answer leaves both
    // records behind, with their transfers on the chain.
    answer("lost");
    await pay(broadcaster, { key, isOrder: key === "order" });
  }
  await pay(broadcaster, { key: "b" });
  expect(keptTransfers()).toMatchObject([{ key: "plain", isSent: true }, { key: "order" }]);
  useUnsettledTransferStore.setState({ transfers: {} });
  taken.length = 0;
  for (const key of ["plain", "order"]) {
    answer(NEVER_ARRIVED);
    // The finding stays set for the run of "b", which therefore isn't blocked by the order and
    // still leaves its record in place.
    show({ state: "dead", reason: "expired" });
    await pay(broadcaster, { key, isOrder: key === "order" });
  }
  expect(await pay(broadcaster, { key: "b" })).toMatchObject({ kind: "sent" });
  expect(keptTransfers()).toMatchObject([{ key: "order" }]);
});

test("a transfer that was given up is still checked, but never sent again", async () => {
  const { broadcaster, taken, answer } = fakeChain({ expires: true });
  answer(NEVER_ARRIVED);
  await pay(broadcaster);
  const place = { ...me, key: "a", broadcaster };
  await giveUpTransfer(place);
  // The chain would accept a broadcast now, so "unknown" instead of "sent" shows that none was
  // made.
  expect(await pay(broadcaster)).toMatchObject({ kind: "unknown" });
  expect(await checkTransfer(place)).toMatchObject({ finding: { state: "notFound" } });
  taken.push("tx1");
  expect(await checkTransfer(place)).toMatchObject({
    finding: { state: "known", id: "tx1" },
    transfer: { isSent: true },
  });
});

test("a record from an older version is still found, and an unreadable one does no harm", async () => {
  const { broadcaster, taken } = fakeChain();
  const old = {
    network: "bitcoin",
    key: "a",
    txid: "tx9",
    hex: "00",
    outpoints: ["c:0"],
    fee: "5",
  };
  // The first record has neither a sender nor a signing time, and its address appears in the
  // store's key alone. The second lacks even an ID.
  useUnsettledTransferStore.setState({
    transfers: {
      "MAIN_NET|bitcoin|bc1qme": { ...old, mayBeInFlight: true },
      "MAIN_NET|bitcoin|bc1qyou": { network: "bitcoin" } as never,
    },
  });
  // The chain doesn't have tx9 yet, so the run broadcasts the kept transfer instead of signing
  // another.
  expect(await pay(broadcaster)).toMatchObject({ kind: "sent", id: "tx9", fee: "5" });
  expect([taken, signatures]).toEqual([["tx9"], []]);
});
