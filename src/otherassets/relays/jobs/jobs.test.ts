/*
 * Tests the store that keeps one job per account and network: which job may replace another, what
 * clearing leaves behind, what is restored from storage, and what happens when an account is
 * renamed or deleted. The tests share one store, so it's emptied before each of them. The
 * restoring test loads a second copy of the module, which has to read the saved text itself.
 */
import { storage } from "@/base/storage/storage";
import type { AccountEvent } from "@/user/accounts/accountListeners";
import type * as JobModule from "./useTransferGaslessFlowStore";
import {
  selectActiveTransferGaslessJob,
  transferGaslessListener,
  useTransferGaslessFlowStore,
  type TransferGaslessJob,
} from "./useTransferGaslessFlowStore";

const job = (transferId: string, given: Partial<TransferGaslessJob> = {}): TransferGaslessJob => ({
  networkMode: "MAIN_NET",
  network: "ethereum",
  assetSymbol: "USDT",
  amount: "5",
  fromAddress: "0xa",
  toAddress: "0xb",
  estimatedFee: "0.5 USDT",
  createdAt: 1,
  transferId,
  ...given,
});

const jobs = () => useTransferGaslessFlowStore.getState();
const active = (name = "Ada") => selectActiveTransferGaslessJob(jobs(), name, "ethereum");

beforeEach(async () => {
  // Loading must finish first, or saved jobs that arrive late could undo the reset.
  await useTransferGaslessFlowStore.persist.whenLoaded();
  useTransferGaslessFlowStore.setState({ activeByAccount: {} });
});

// The columns are the current ID, the next ID, and whether the next job is taken. That takes a
// next job with an ID, and a current one with either no ID or the same.
test.each([
  ["isn't replaced by a second request before the relay has accepted the first", "", "", false],
  ["is replaced once the relay has given its transfer an ID", "", "t1", true],
  ["is replaced by an update of the same transfer", "t1", "t1", true],
  ["isn't replaced by another transfer", "t1", "t2", false],
  ["isn't replaced by a new request once the relay has accepted its transfer", "t1", "", false],
])("a job %s", (_, current, next, isTaken) => {
  // Only the first job has a hash and only the second has the new amount, so the comparison also
  // shows that a job is replaced whole, not merged.
  jobs().setActive("Ada", job(current, { relayTxHash: "0x1" }));
  jobs().setActive("Ada", job(next, { amount: "6" }));
  expect(active()).toEqual(
    isTaken ? job(next, { amount: "6" }) : job(current, { relayTxHash: "0x1" }),
  );
});

test("clearing an account's last job removes its entry, and clearing a job that doesn't exist changes nothing", () => {
  jobs().setActive("Ada", job("t1"));
  jobs().clearActive("Ada", "tron");
  expect(active()).toBeDefined();
  jobs().clearActive("Ada", "ethereum");
  expect(jobs().activeByAccount).toEqual({});
  expect(selectActiveTransferGaslessJob(jobs(), "", "ethereum")).toBeUndefined();
});

// Version 0 held one job per account, later versions one per network. Null entries and jobs
// without an ID are dropped, and an account left without jobs gets no entry.
test.each([
  [0, { Ada: job("t1"), Bo: null, Cy: job("") }],
  [1, { Ada: { ethereum: job("t1"), tron: job("") }, Cy: { ethereum: job("") } }],
  [2, { Ada: { ethereum: job("t1") } }],
])(
  "only transfers that the relay has accepted are restored from version %p data",
  async (version, saved) => {
    let again: typeof useTransferGaslessFlowStore;
    const text = JSON.stringify({ version, state: { activeByAccount: saved } });
    // Finishes pending writes, so that none of them replaces the text saved next.
    await useTransferGaslessFlowStore.persist.flush();
    await storage.setItem("transfer-gasless-flow", text);
    // The store imported above has already loaded, so a fresh copy of the module is needed to read
    // the new text.
    jest.isolateModules(() => {
      const opened = require("./useTransferGaslessFlowStore") as typeof JobModule;
      again = opened.useTransferGaslessFlowStore;
    });
    await again!.persist.whenLoaded();
    expect(again!.getState().activeByAccount).toEqual({ Ada: { ethereum: job("t1") } });
  },
);

test("jobs are renamed and deleted with their account, but not those of an account with the same name on the test network", () => {
  const followed = (nameShared: boolean, name = "Ada") =>
    ({ account: { name }, networkMode: "MAIN_NET", nameShared }) as AccountEvent;
  // Uses another network because both jobs are stored under "Ada", where a second job for the same
  // network would compete with the first.
  const foreign = job("t2", { networkMode: "TEST_NET_2", network: "bnb-smart-chain" });
  jobs().setActive("Ada", job("t1"));
  jobs().setActive("Ada", foreign);
  transferGaslessListener.onRename?.({ ...followed(true), newName: "Eve" });
  expect(jobs().activeByAccount).toEqual({
    Ada: { "bnb-smart-chain": foreign },
    Eve: { ethereum: job("t1") },
  });
  // After the rename, "Ada" holds only the test network's job, which this deletion on the main
  // network must keep. Deleting "Eve" then removes her whole entry.
  void transferGaslessListener.onDelete?.({ ...followed(true), secretsShared: false });
  void transferGaslessListener.onDelete?.({ ...followed(false, "Eve"), secretsShared: false });
  expect(jobs().activeByAccount).toEqual({ Ada: { "bnb-smart-chain": foreign } });
});
