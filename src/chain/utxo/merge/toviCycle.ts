// One stage of merging a user token: up to ten transactions, none of which spends another one's output. The new outputs
// must be confirmed before the next stage can be planned. The user's own payments go first, so the caller is asked
// before each transaction whether the stage has to stop.
import { accountNetworkMode, type DAZAccount } from "@/user/accounts/account";
import { accountParams } from "../../node/dazAccount";
import { planToviConsolidationStage } from "../../payment/outputs/consolidationPlan";
import { getNVTView } from "../../tokens/tokenClient";
import { planToviOutpointStage, toviRoundTargetCount, type ToviOutpoint } from "./outpointPlan";
import { fetchToviOutpoints } from "./toviOutpoints";
import { consolidateToviRound, stageError, type ConsolidationStageError } from "./toviRound";

export type ToviCycleResult = {
  /** What was sent, even if the stage failed later. */
  txids: string[];
  error?: ConsolidationStageError;
};

type Stage = {
  account: DAZAccount;
  identifier: string;
  shouldStop: () => boolean;
  txids: string[];
};

const log = (text: string, details?: object) =>
  console.log(`[Tovi consolidation] ${text}`, details ?? "");

/** Called before each transaction. One that has started is always finished. */
function mustStop({ shouldStop, txids }: Stage): boolean {
  const isStopped = shouldStop();
  if (isStopped) log("stage stopped: user transfer in flight", { rounds: txids.length });
  return isStopped;
}

async function mergeOutpoints(stage: Stage, outpoints: ToviOutpoint[]): Promise<void> {
  const { account, identifier, txids } = stage;
  const { rounds, utxosAfter } = planToviOutpointStage(outpoints);
  const roundInputs = rounds.map(({ inputs }) => inputs.length);
  log("stage start", { identifier, outpoints: outpoints.length, roundInputs, utxosAfter });
  let count = outpoints.length;
  for (const [index, round] of rounds.entries()) {
    if (mustStop(stage)) return;
    const inputs = round.inputs.length;
    count = toviRoundTargetCount(count, inputs);
    const txid = await consolidateToviRound(account, identifier, count, round);
    txids.push(txid);
    log(`round ${index + 1}/${rounds.length} sent`, { txid, inputs });
  }
}

/**
 * For nodes that can't list outputs. They pick the outputs themselves, and have to be asked after each transaction how
 * many are left.
 */
async function mergeByCount(stage: Stage): Promise<void> {
  const { account, identifier, txids } = stage;
  const params = { ...accountParams(account), identifier };
  const countNow = async () =>
    (await getNVTView(params, accountNetworkMode(account)))?.totalNumOfUTXO ?? 0;
  let count = await countNow();
  const { roundInputs, utxosAfter } = planToviConsolidationStage(count);
  log("stage start", { identifier, totalNumOfUTXO: count, roundInputs, utxosAfter });
  for (const [index, inputs] of roundInputs.entries()) {
    if (mustStop(stage)) return;
    if (count < inputs) {
      log("stage ended: fewer UTXOs than planned", { rounds: index, utxoCount: count, inputs });
      return;
    }
    const target = toviRoundTargetCount(count, inputs);
    const txid = await consolidateToviRound(account, identifier, target);
    txids.push(txid);
    log(`round ${index + 1}/${roundInputs.length} sent`, { txid, inputs });
    count = await countNow();
  }
}

/** One entry per running stage, no matter who started it. */
const runningStages = new Set<string>();

/** Never rejects: errors are in the result. Does nothing while another stage is merging the same outputs. */
export async function consolidateToviCycle(
  account: DAZAccount,
  identifier: string,
  shouldStop: () => boolean = () => false,
): Promise<ToviCycleResult> {
  const lock = `${account.shortAddress}:${identifier}`;
  const txids: string[] = [];
  if (runningStages.has(lock)) {
    log("stage skipped: another stage is running");
    return { txids };
  }
  runningStages.add(lock);
  const stage = { account, identifier, shouldStop, txids };
  try {
    const outpoints = await fetchToviOutpoints(account, identifier);
    if (outpoints) await mergeOutpoints(stage, outpoints);
    else {
      log("outpoint listing unavailable: using count-based rounds");
      await mergeByCount(stage);
    }
    log("stage done", { rounds: txids.length });
    return { txids };
  } catch (error) {
    const failure = stageError("check", error);
    const details = { rounds: txids.length, stage: failure.stage, message: failure.message };
    console.warn("[Tovi consolidation] stage ended by error", details);
    return { txids, error: failure };
  } finally {
    runningStages.delete(lock);
  }
}
