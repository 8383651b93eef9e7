// Continues a split: sends a stage, waits until its outputs are confirmed, and sends the next stage. Money moves only
// if the latest check of the balance allows it, and only one stage runs at a time.
import { bn, type DecimalInput } from "@/base/amounts/decimal";
import type { DAZAccount } from "@/user/accounts/account";
import { NODE_ERROR } from "../../node/methods";
import type { PaymentRecorder } from "../../payment/recorder";
import {
  selectNvtTransferInFlight,
  useNvtTransferFlightStore,
} from "../../payment/outputs/useNvtTransferFlightStore";
import {
  useUtxoSplitJobStore,
  type UtxoSplitJob,
} from "../../payment/outputs/useUtxoSplitJobStore";
import { refreshTokens } from "../../tokens/tokenQueries";
import { CONSOLIDATION_CONFIRM_POLLS } from "../merge/mergeNeed";
import { isPersistentSnpError } from "../merge/toviRound";
import { maxSplitRounds } from "./splitPlan";
import { snpErrorCode, splitUtxoStage, type UtxoSplitStageResult } from "./splitStage";

const SPLIT_FAILURE_BACKOFF_MS = 60_000;
/** How long to wait for new outputs to appear, or for one that is large enough to split. */
const SPLIT_STARVED_MS = 900_000;

/** What the node reports about the asset being split. */
type SplitBalance = {
  totalNumOfUTXO?: number;
  pendingBalance?: DecimalInput;
  txMaxSpendable?: DecimalInput;
};

const isSame = (a: UtxoSplitJob, b: UtxoSplitJob): boolean =>
  a.startedAt === b.startedAt &&
  a.accountAddress === b.accountAddress &&
  a.networkMode === b.networkMode;

const isOverBudget = ({ txids, startCount, targetCount, piecesPerRound }: UtxoSplitJob): boolean =>
  txids.length >= maxSplitRounds(startCount, targetCount, piecesPerRound);

const log = (text: string, details: object) => console.log(`[UTXO split] ${text}`, details);

/** What the runner remembers about one job until the app is closed. */
const newMemory = (job: UtxoSplitJob) => ({
  job,
  nextStageAt: 0,
  /** How many checks in a row found nothing pending. */
  agreeing: 0,
  starvedSince: undefined as number | undefined,
  /** At some point since the last stage, something was pending, which means that the stage's outputs have appeared. */
  hasSeenPending: false,
});

export function createSplitRunner(now: () => number = Date.now) {
  const store = useUtxoSplitJobStore;
  let memory: ReturnType<typeof newMemory> | undefined;
  let isBusy = false;

  const memoryOf = (job: UtxoSplitJob) =>
    (memory = memory && isSame(memory.job, job) ? memory : newMemory(job));
  /** The job's current state. Undefined if another job has replaced it. */
  const latest = (job: UtxoSplitJob): UtxoSplitJob | undefined => {
    const current = store.getState().job;
    return current && isSame(current, job) ? current : undefined;
  };

  /** Ends the job if it has waited too long for an output that's large enough to split. */
  const endIfStarved = (job: UtxoSplitJob, count: number) => {
    const jobMemory = memoryOf(job);
    jobMemory.starvedSince ??= now();
    if (now() - jobMemory.starvedSince < SPLIT_STARVED_MS) return false;
    log("job ended: no UTXO large enough to split", { count });
    store.getState().finish("partial");
    return true;
  };

  function applyResult(job: UtxoSplitJob, result: UtxoSplitStageResult) {
    const current = latest(job);
    if (!current) return;
    const { txids, startCount, count = current.currentCount, error } = result;
    const { update, finish } = store.getState();
    const jobMemory = memoryOf(job);
    if (txids.length > 0) {
      jobMemory.starvedSince = undefined;
      jobMemory.hasSeenPending = false;
      update({
        currentCount: count,
        stages: current.stages + 1,
        lastStageEndedAt: now(),
        lastStageStartCount: startCount,
        lastStageRounds: txids.length,
      });
      refreshTokens();
    }
    if (current.status !== "running") return;
    update({ phase: "confirming" });
    if (error === undefined) return;

    const code = snpErrorCode(error);
    console.warn("[UTXO split] stage failed", { code, rounds: txids.length });
    if (txids.length === 0 && code === NODE_ERROR.NO_KELV_FOR_FEE) finish("failed", "gas");
    else if (isPersistentSnpError(error)) finish("failed", "rejected");
    else {
      const isStarved = txids.length === 0 && code === NODE_ERROR.TOKEN_BALANCE_TOO_LOW;
      if (isStarved && endIfStarved(job, count)) return;
      jobMemory.nextStageAt = now() + SPLIT_FAILURE_BACKOFF_MS;
    }
  }

  async function runStage(account: DAZAccount, job: UtxoSplitJob) {
    const shouldStop = () => {
      const current = latest(job);
      const isPaying = selectNvtTransferInFlight(useNvtTransferFlightStore.getState());
      return isPaying || current?.status !== "running" || isOverBudget(current);
    };
    const count = (change: (txids: string[]) => string[]) => {
      const current = latest(job);
      if (current) store.getState().update({ txids: change(current.txids) });
    };
    // Save the txid before the transaction is sent. Otherwise, after a restart, the app could say that nothing was
    // sent.
    const recorder: PaymentRecorder = {
      save: ({ txid }) => {
        count((txids) => [...txids, txid]);
        return store.persist.flush();
      },
      settle: (txid, outcome) => {
        if (outcome === "never sent") count((txids) => txids.filter((other) => other !== txid));
      },
    };
    isBusy = true;
    // Save the job first, because only a saved one can continue after the app was closed.
    const result: UtxoSplitStageResult = await store.persist.flush().then(
      () => splitUtxoStage(account, job, { shouldStop, recorder }),
      (error: unknown) => ({ txids: [], error }),
    );
    isBusy = false;
    applyResult(job, result);
  }

  /**
   * Call this each time the node reports the balance, while this account's job is running. "poll again": ask the node
   * once more, soon. "wait": outputs are still unconfirmed, so cancel any check that was planned.
   */
  function advance(account: DAZAccount, balance: SplitBalance): "poll again" | "wait" | undefined {
    const { job, update, finish } = store.getState();
    const count = balance.totalNumOfUTXO;
    if (isBusy || count === undefined || job?.status !== "running") return undefined;
    const jobMemory = memoryOf(job);
    if (count !== job.currentCount) update({ currentCount: count });

    if (bn(balance.pendingBalance).gt(0)) {
      jobMemory.agreeing = 0;
      jobMemory.hasSeenPending = true;
      if (job.phase !== "confirming") update({ phase: "confirming" });
      return "wait";
    }
    jobMemory.agreeing += 1;
    if (job.txids.length > 0 && jobMemory.agreeing < CONSOLIDATION_CONFIRM_POLLS)
      return "poll again";

    if (count >= job.targetCount) {
      log("job complete", { count, txids: job.txids.length });
      finish("complete");
      return undefined;
    }
    const { lastStageRounds = 0, lastStageStartCount, lastStageEndedAt = 0 } = job;
    if (lastStageRounds > 0 && lastStageStartCount !== undefined) {
      const isStillOpen = !jobMemory.hasSeenPending && now() - lastStageEndedAt < SPLIT_STARVED_MS;
      if (count === lastStageStartCount && isStillOpen) return undefined;
      if (count <= lastStageStartCount) {
        log("job ended: last stage added no UTXOs", { count });
        finish("partial");
        return undefined;
      }
    }
    if (isOverBudget(job)) {
      log("job ended: it cost twice the planned fees", { count });
      finish("partial", "fees");
      return undefined;
    }
    if (bn(balance.txMaxSpendable).lt(bn(job.minChangeValueSubUnit).times(2))) {
      endIfStarved(job, count);
      return undefined;
    }
    if (now() < jobMemory.nextStageAt) return undefined;

    jobMemory.agreeing = 0;
    update({ phase: "sending" });
    void runStage(account, job);
    return undefined;
  }

  return { advance };
}
