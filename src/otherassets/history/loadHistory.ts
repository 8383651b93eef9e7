// Reads the histories of an account into the cache, one chain after another. A chain that fails holds up no other.
import type { OtherAssetsNetwork } from "@/base/config/otherAssets";
import { messageOf } from "@/base/errors/messageOf";
import { chainModuleOf } from "../chainModules";
import { cursorOf, historyStore } from "./cachedHistory";
import type { HistoryTarget } from "./historyAdapter";
import { type HistoryOwner, historyTargetsOf } from "./historyTargets";

/** Tells whether every chain has answered. Never rejects. */
async function loadEach(
  targets: readonly HistoryTarget[],
  warning: string,
  load: (target: HistoryTarget) => Promise<void>,
): Promise<boolean> {
  let isComplete = true;
  for (const target of targets) {
    if (!target.isCurrent()) return false;
    try {
      await load(target);
    } catch (error) {
      isComplete = false;
      if (!target.isCurrent()) return false;
      console.warn(warning, target.network, messageOf(error));
    }
  }
  return isComplete;
}

/** What is new. False when a chain could not be read. */
export const loadLatestHistory = (targets: readonly HistoryTarget[]): Promise<boolean> =>
  loadEach(targets, "Failed to fetch transactions:", async (target) => {
    const { accountName, cursorKey, isCurrent } = target;
    const savePageState = (state: "answered" | "failed") => {
      if (isCurrent()) historyStore().setNewestPage(accountName, cursorKey, state);
    };
    try {
      await (await chainModuleOf(target.network).history()).loadNewest(target);
      savePageState("answered");
    } catch (error) {
      savePageState("failed");
      throw error;
    }
  });

export const mayHaveOlder = (target: HistoryTarget): boolean =>
  cursorOf(target, "hasMoreOlder", target.cursorKey) === true;

/** One page further back of each chain that has more. False when a chain could not be read. */
export const loadOlderHistory = (targets: readonly HistoryTarget[]): Promise<boolean> =>
  loadEach(targets.filter(mayHaveOlder), "fetchOlderTransactions failed", async (target) =>
    (await chainModuleOf(target.network).history()).loadOlder(target),
  );

/** For one chain, whose balance tells that there must be something new. */
export const refreshHistoryOf = (
  owner: HistoryOwner,
  network: OtherAssetsNetwork,
): Promise<boolean> =>
  loadLatestHistory(historyTargetsOf(owner).filter((target) => target.network === network));
