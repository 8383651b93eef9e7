// Merges one token of the current account while the app is open. The user's own payments and splits go first.
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { useAppSettingsStore } from "@/base/settings/useAppSettingsStore";
import { accountNetworkMode, type DAZAccount } from "@/user/accounts/account";
import { currentAccount } from "@/user/accounts/useUserStore";
import { resolveAutoConsolidatedIdentifiers } from "../../payment/outputs/autoConsolidated";
import {
  selectNvtTransferInFlight,
  useNvtTransferFlightStore,
} from "../../payment/outputs/useNvtTransferFlightStore";
import {
  spendWaitKey,
  useToviConsolidationActivityStore,
} from "../../payment/outputs/useToviConsolidationActivityStore";
import { isBeingSplit, useUtxoSplitJobStore } from "../../payment/outputs/useUtxoSplitJobStore";
import { estimateNvtSpendWait, freezeNvtSpendWait } from "../../tokens/spendWait";
import type { NvtItem } from "../../tokens/tokenClient";
import { refreshTokens } from "../../tokens/tokenQueries";
import {
  CONSOLIDATION_CONFIRM_POLLS,
  toviConsolidationHold,
  toviNeedsConsolidation,
} from "./mergeNeed";
import { consolidateToviCycle } from "./toviCycle";
import { isPersistentSnpError } from "./toviRound";

const FAILURE_BACKOFF_MS = 60_000;
const PERSISTENT_ERROR_BACKOFF_MS = 600_000;

export const mustWaitForUser = (account: DAZAccount, identifier: string): boolean => {
  const networkMode = accountNetworkMode(account);
  const token = { networkMode, accountAddress: account.shortAddress, identifier };
  return (
    selectNvtTransferInFlight(useNvtTransferFlightStore.getState()) ||
    isBeingSplit(useUtxoSplitJobStore.getState().job, token)
  );
};

/** The user has turned merging off, or switched to another account. */
const isUnwanted = (account: DAZAccount, identifier: string): boolean =>
  // One recovery phrase can have several accounts with the same detector root key.
  currentAccount()?.shortAddress !== account.shortAddress ||
  !resolveAutoConsolidatedIdentifiers(
    useAppSettingsStore.getState(),
    accountNetworkMode(account),
    useServerConfigStore.getState().serverConfig,
  ).includes(identifier);

type MergeSituation = { account: DAZAccount; item: NvtItem; avgBlockTimeSec?: number };

/**
 * Part of the balance can't be spent for a while after a merge. This records until when, so that every notice about it
 * counts down to the same moment.
 */
function recordSentStage({ account, item, avgBlockTimeSec }: MergeSituation, startedAt: number) {
  const { identifier } = item;
  const { shortAddress: accountAddress = "" } = account;
  const networkMode = accountNetworkMode(account);
  const { recordStage, spendWaits, startSpendWait } = useToviConsolidationActivityStore.getState();
  recordStage({ networkMode, accountAddress, identifier, sentAt: Date.now() });
  const key = spendWaitKey(networkMode, accountAddress, identifier);
  if ((spendWaits[key]?.deadline ?? 0) > startedAt) return;
  const estimate = estimateNvtSpendWait({ nvt: item, avgBlockTimeSec, autoConsolidates: true });
  if (estimate) startSpendWait(key, freezeNvtSpendWait(estimate, startedAt));
}

/** What the runner remembers about one account. */
const newMemory = () => ({
  /** How many checks in a row found that the token needs merging. */
  agreeing: 0,
  nextStageAt: 0,
});

export function createMergeRunner(now: () => number = Date.now) {
  let isRunning = false;
  let memory = newMemory();

  async function merge(situation: MergeSituation) {
    // The user may switch accounts during a stage. If the stage then fails, the new account doesn't have to wait.
    const ownMemory = memory;
    const { account, item } = situation;
    const { identifier } = item;
    const startedAt = now();
    isRunning = true;
    const { txids, error } = await consolidateToviCycle(
      account,
      identifier,
      () => mustWaitForUser(account, identifier) || isUnwanted(account, identifier),
    );
    isRunning = false;
    if (txids.length > 0) {
      console.log(`Tovi consolidation cycle sent ${txids.length} round(s)`, txids);
      recordSentStage(situation, startedAt);
      refreshTokens();
    }
    if (error === undefined) return;
    const backoff = isPersistentSnpError(error) ? PERSISTENT_ERROR_BACKOFF_MS : FAILURE_BACKOFF_MS;
    ownMemory.nextStageAt = now() + backoff;
    const text = `Tovi consolidation round failed at ${error.stage} stage`;
    console.warn(text, { retryInSeconds: backoff / 1000 });
  }

  return {
    /** Call this when the account changes, or after merging was suspended. */
    forget: () => {
      memory = newMemory();
    },
    /**
     * Call this each time the node reports the token's balance. "poll again": ask the node once more, soon. "wait":
     * there's nothing to merge for now, so cancel any check that was planned.
     */
    advance(situation: MergeSituation): "poll again" | "wait" | undefined {
      const { account, item } = situation;
      if (isRunning || mustWaitForUser(account, item.identifier)) return undefined;
      if (!toviNeedsConsolidation(item) || toviConsolidationHold(item) !== "none") {
        memory.agreeing = 0;
        return "wait";
      }
      memory.agreeing += 1;
      if (memory.agreeing < CONSOLIDATION_CONFIRM_POLLS) return "poll again";
      if (now() < memory.nextStageAt) return undefined;
      memory.agreeing = 0;
      void merge(situation);
      return undefined;
    },
  };
}
