/*
 * Checks that a running split job is still there after a restart, and that deleting an account
 * removes its job and its merge progress. Two accounts exist, but only one owns the job, so
 * deleting the other shows that the listener compares addresses.
 */
import type { UserAccount } from "@/user/accounts/account";
import { setAccountListeners } from "@/user/accounts/accountListeners";
import { useUserStore } from "@/user/accounts/useUserStore";
import type * as StoreModule from "../payment/outputs/useUtxoSplitJobStore";
import { useUtxoSplitJobStore } from "../payment/outputs/useUtxoSplitJobStore";
import { loadProgress, saveProgress } from "./manual/consolidationProgress";
import { outputsListener } from "./outputsListener";

const MAIN = "MAIN_NET";
/**
 * The name also serves as address and key, so the tests can use one string for all three. The
 * listener ignores accounts that lack either.
 */
const account = (name: string) =>
  ({ name, networkMode: MAIN, shortAddress: name, detectorRootKey: name }) as UserAccount;

const progressOf = (accountKey: string) => ({
  accountKey,
  rounds: [
    {
      roundNumber: 1,
      groups: [],
      completedGroups: 0,
      totalGroups: 0,
      completed: false,
      createdAt: 1,
    },
  ],
  currentGroupInRound: 0,
  lastState: "paused",
});

test("a split survives a restart of the app, and is deleted with its account", async () => {
  // Both stores finish loading first, so that loading can't interfere with the state set below.
  await Promise.all(
    [useUserStore, useUtxoSplitJobStore].map(({ persist }) => persist.whenLoaded()),
  );
  setAccountListeners([outputsListener]);
  useUserStore.setState({ accounts: ["Ada", "Bo"].map(account), activeUser: "Ada" });
  await Promise.all(["Ada", "Bo"].map((name) => saveProgress(progressOf(name))));
  useUtxoSplitJobStore.getState().start({
    asset: "kelv",
    identifier: "KELV",
    symbol: "KELV",
    unitScale: 10_000_000,
    networkMode: MAIN,
    accountAddress: "Ada",
    piecesPerRound: 49,
    startCount: 6,
    targetCount: 20,
    minChangeValueSubUnit: "10000000",
    feeSubUnit: "200000",
  });
  // The second copy of the store reads from storage, so the job has to be written by then.
  await useUtxoSplitJobStore.persist.flush();

  let restarted = useUtxoSplitJobStore;
  // Inside this callback `require` evaluates the module anew. The new store shares no memory with
  // the first one, as after a restart, and can only know the job from storage.
  jest.isolateModules(() => {
    const again = require("../payment/outputs/useUtxoSplitJobStore") as typeof StoreModule;
    restarted = again.useUtxoSplitJobStore;
  });
  await restarted.persist.whenLoaded();
  expect(restarted.getState().job).toEqual(useUtxoSplitJobStore.getState().job);

  useUserStore.getState().deleteAccount("Bo");
  expect(useUtxoSplitJobStore.getState().job?.status).toBe("running");
  useUserStore.getState().deleteAccount("Ada");
  expect(useUtxoSplitJobStore.getState().job).toBeUndefined();
  // `deleteAccount` isn't awaited, and the progress is cleared asynchronously after the job, so
  // this gives it time to finish.
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(await loadProgress("Ada", MAIN)).toBeUndefined();
});
