// Merges an account's KELV outputs when the user asks for it. The node makes the plan: each of its groups is merged
// into one output, by one transaction that costs one network fee. No group is ever sent twice, even if the run is
// paused, the app is closed, or a response is lost. Everything goes to the network that the account belongs to. An
// account has at most one run, which all screens share.
import { createStore } from "zustand/vanilla";
import { isDAZFullPrivacyAddress } from "@/base/addresses/addresses";
import { bn } from "@/base/amounts/decimal";
import { toSubUnits, type SubUnits } from "@/base/amounts/kelv";
import { createLatestOnly } from "@/base/async/latestOnly";
import { createSerialQueue } from "@/base/async/serialQueue";
import { PrivacyLevel } from "@/base/config/constants";
import type { NetworkMode } from "@/base/config/networkModes";
import { accountNetworkMode, type DAZAccount } from "@/user/accounts/account";
import { useUserStore } from "@/user/accounts/useUserStore";
import { accountParams } from "../../node/dazAccount";
import {
  getConsolidationPlan,
  MakeDAZTransaction,
  type UnsignedTransaction,
  type SignedTransaction,
  type Utxo,
} from "../../node/dazTransaction";
import { getDefaultGasFee } from "../../payment/feeRules";
import { paymentSteps } from "../../payment/kelvPayment";
import { createPayment } from "../../payment/makeSignSend";
import { findSent } from "../../payment/sendSigned";
import { sendToSelf } from "../../payment/outputs/sendToSelf";
import { waitForPayments } from "../../payment/outputs/useNvtTransferFlightStore";
import { refreshTokens } from "../../tokens/tokenQueries";
import {
  clearProgress,
  loadProgress,
  saveProgress,
  sentGroupsOf,
  type ConsolidationProgress,
  type ConsolidationRound,
  type ConsolidationState,
} from "./consolidationProgress";
import { isOutdated, newGroups, withoutFailed } from "./unfinishedRun";

type Run = Pick<
  ConsolidationProgress,
  "rounds" | "currentGroupInRound" | "lastTotalTransactions" | "sending"
> & { state: ConsolidationState };

const IDLE_RUN: Run = {
  state: "idle",
  rounds: [],
  currentGroupInRound: 0,
  lastTotalTransactions: undefined,
  sending: undefined,
};

/** How many outputs the account keeps, since payments need several. */
const minUTXOKept = (account: DAZAccount) =>
  isDAZFullPrivacyAddress(account.shortAddress ?? "") ? 5 : 50;

async function fetchPlan(account: DAZAccount): Promise<Utxo[][]> {
  const plan = await getConsolidationPlan(
    {
      ...accountParams(account),
      accountType: isDAZFullPrivacyAddress(account.shortAddress ?? "")
        ? PrivacyLevel.fullPrivacy
        : PrivacyLevel.pseudonym,
      minUTXOKept: minUTXOKept(account),
      confirmationThreshold: 3,
      dustThreshold: "1000",
    },
    accountNetworkMode(account),
  );
  // Merging a single output would cost a fee and change nothing.
  return plan.filter((group) => group.length > 1);
}

class Paused extends Error {}

export function createConsolidation(accountKey: string, networkMode: NetworkMode) {
  const view = createStore<Run>(() => IDLE_RUN);
  const { getState: get, setState: set } = view;
  const turns = createLatestOnly();
  const loopInTurn = createSerialQueue();
  const saveInTurn = createSerialQueue();
  let lastFailure: unknown;

  const isBusy = () => ["planning", "consolidating"].includes(get().state);
  const hasAccount = () =>
    useUserStore
      .getState()
      .accounts.some(
        (account) =>
          account.shortAddress === accountKey && accountNetworkMode(account) === networkMode,
      );

  const save = () =>
    saveInTurn(async () => {
      const { state, ...run } = get();
      // A pause at the very end must not save a run that has just finished.
      if (!["consolidating", "paused"].includes(state) || !hasAccount()) return;
      await saveProgress({ accountKey, networkMode, lastState: state, ...run });
    });
  const clear = () => saveInTurn(() => clearProgress(accountKey));

  /** What an earlier run left to do, unless the account has been used elsewhere since. */
  async function loadUnfinished(totalTransactions: number) {
    const saved = await saveInTurn(() => loadProgress(accountKey, networkMode));
    if (!saved) return undefined;
    if (!isOutdated(saved, totalTransactions)) return withoutFailed(saved);
    await clear();
    return undefined;
  }

  const changeRound = (round: ConsolidationRound, run: Partial<Run> = {}) =>
    set(({ rounds }) => ({ ...run, rounds: [...rounds.slice(0, -1), round] }));

  /** Moves on to the next group, unless the run was reset in the meantime. */
  async function goToNextGroup(attemptedRound: ConsolidationRound, isSent: boolean) {
    const { rounds, currentGroupInRound: groupIndex, lastTotalTransactions: total } = get();
    const round = rounds.at(-1);
    if (round?.createdAt !== attemptedRound.createdAt) return;
    const next = { currentGroupInRound: groupIndex + 1, sending: undefined };
    if (isSent) {
      const sentGroups = [...(round.sentGroups ?? []), groupIndex];
      const sent = { ...round, sentGroups, completedGroups: round.completedGroups + 1 };
      changeRound(sent, {
        ...next,
        lastTotalTransactions: total === undefined ? total : total + 1,
      });
    } else set(next);
    await save();
  }

  type Work = { account: DAZAccount; fee: SubUnits; isWanted: () => boolean };

  /** False if it's certain that the group wasn't sent. */
  async function sendGroup({ account, fee, isWanted }: Work, group: Utxo[]): Promise<boolean> {
    const sum = group.reduce((total, { value }) => total.plus(bn(value)), bn(0));
    const amount = sum.minus(bn(fee));
    if (!amount.gt(0)) return false;
    const { shortAddress: changeAddress = "" } = account;
    const params = {
      ...accountParams(account),
      changeAddress,
      makeUnsigned: true as const,
      recipients: [{ amount: amount.toFixed(), recipient: changeAddress }],
      utxos: group,
      fee,
    };
    const steps = paymentSteps<UnsignedTransaction>(account, (mode) =>
      MakeDAZTransaction(params, mode),
    );

    const { sending } = get();
    if (sending) {
      // The app was closed or lost its connection while this group was being sent. Ask the node whether it has the
      // transaction.
      if (await findSent(steps.find, sending)) return true;
      set({ sending: undefined });
    }
    const payment = createPayment<UnsignedTransaction>();
    const checkCurrent = () => {
      if (!payment.isOutcomeUnknown() && !isWanted()) throw new Paused();
    };
    const onBeforeSend = ({ txid }: SignedTransaction) => {
      set({ sending: txid });
      return save();
    };
    await waitForPayments();
    try {
      await sendToSelf({ owner: changeAddress }, steps, {
        callbacks: { checkCurrent, onBeforeSend },
        payment,
      });
      return true;
    } catch (error) {
      // The transaction may have been sent, so the run stops here. The next one asks the node about it first.
      if (payment.isOutcomeUnknown()) throw error;
      set({ sending: undefined });
      if (error instanceof Paused || !isWanted()) throw new Paused();
      console.warn("⚠️ Transaction failed, continuing to next group:", String(error));
      lastFailure = error;
      return false;
    }
  }

  async function finish() {
    await clear();
    const hasFailed = lastFailure !== undefined && sentGroupsOf(get().rounds) === 0;
    set({ state: hasFailed ? "error" : "completed" });
  }

  /** Takes the next step of a run. Resolves to false if it was the last one. */
  async function step(work: Work): Promise<boolean> {
    const { rounds, currentGroupInRound: groupIndex } = get();
    const round = rounds.at(-1);
    if (round && !round.completed) {
      const group = round.groups[groupIndex];
      if (group) await goToNextGroup(round, await sendGroup(work, group));
      else changeRound({ ...round, completed: true });
      return true;
    }
    const groups = newGroups(await fetchPlan(work.account), rounds);
    if (!work.isWanted()) return false;
    if (groups.length === 0) {
      await finish();
      return false;
    }
    const next = {
      roundNumber: rounds.length + 1,
      groups,
      completedGroups: 0,
      totalGroups: groups.length,
      completed: false,
      createdAt: Date.now(),
    };
    set({ state: "consolidating", rounds: [...rounds, next], currentGroupInRound: 0 });
    return true;
  }

  /** Starts once the previous loop has ended, since two loops would send the same group. */
  const runLoop = (account: DAZAccount, prepare?: () => Promise<void>): Promise<void> => {
    const isLatest = turns.begin();
    const isWanted = () => isLatest() && isBusy() && hasAccount();
    // Read the fee only once, since the user may switch to a network with a different one in the meantime.
    const work = { account, isWanted, fee: toSubUnits(getDefaultGasFee(account)) };
    return loopInTurn(async () => {
      try {
        await prepare?.();
        while (isWanted() && (await step(work)));
      } catch (error) {
        if (!(error instanceof Paused)) {
          console.error("Consolidation failed:", String(error));
          if (isWanted()) set({ state: "error" });
        }
      }
      if (!hasAccount()) set(IDLE_RUN);
      refreshTokens();
    });
  };

  return {
    view,

    /**
     * Call this when a screen opens. A paused run is shown as paused. An interrupted one continues when the user starts
     * merging again. `totalTransactions` is how many the account has now.
     */
    async restoreRun(totalTransactions: number): Promise<void> {
      if (isBusy()) return;
      const saved = await loadUnfinished(totalTransactions);
      if (isBusy()) return;
      set(
        saved?.lastState === "paused"
          ? { ...IDLE_RUN, ...runOf(saved), state: "paused" }
          : IDLE_RUN,
      );
    },

    /**
     * Whether there may be something to merge. If so, ask the user to confirm before calling `start`. If not, the run
     * counts as completed.
     */
    async check(
      account: DAZAccount,
      totalTransactions: number | Promise<number>,
    ): Promise<boolean> {
      if (isBusy()) return false;
      set({ ...IDLE_RUN, state: "planning" });
      const plan = await fetchPlan(account).catch((error: unknown) => {
        console.error("Error checking consolidation plan:", String(error));
        return undefined;
      });
      const hasWork = plan?.length !== 0 || !!(await loadUnfinished(await totalTransactions));
      set({ state: hasWork ? "idle" : "completed" });
      return hasWork;
    },

    start(account: DAZAccount, totalTransactions: number): Promise<void> {
      if (isBusy()) return Promise.resolve();
      lastFailure = undefined;
      set({ ...IDLE_RUN, state: "planning", lastTotalTransactions: totalTransactions });
      return runLoop(account, async () => {
        const saved = await loadUnfinished(totalTransactions);
        if (saved) set({ ...runOf(saved), state: "consolidating" });
      });
    },

    /** Resolves once the pause has been saved. The group in progress may take longer. */
    async pause(): Promise<void> {
      if (get().state !== "consolidating") return;
      // Ends the loop's turn. Otherwise, a loop that's slow to notice the pause could mistake a later `check` for its
      // own run, and continue.
      turns.begin();
      set({ state: "paused" });
      await save();
    },

    resume(account: DAZAccount): Promise<void> {
      if (get().state !== "paused") return Promise.resolve();
      set({ state: "consolidating" });
      return runLoop(account);
    },
  };
}

const runOf = ({
  rounds,
  currentGroupInRound,
  lastTotalTransactions,
  sending,
}: ConsolidationProgress) => ({ rounds, currentGroupInRound, lastTotalTransactions, sending });

type Consolidation = ReturnType<typeof createConsolidation>;

const byAccount = new Map<string, Consolidation>();

/** All screens share an account's run, so a screen that's opened again shows a run that's still in progress. */
export function consolidationOf({ shortAddress = "", ...account }: DAZAccount): Consolidation {
  const networkMode = accountNetworkMode(account);
  const key = `${networkMode}:${shortAddress}`;
  const consolidation = byAccount.get(key) ?? createConsolidation(shortAddress, networkMode);
  byAccount.set(key, consolidation);
  return consolidation;
}
