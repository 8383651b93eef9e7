// Plans how to merge the many small outputs of a user token into a few. This happens in stages of up to ten
// transactions. The next stage has to wait until the outputs of the last one can be spent. Pure, and based only on the
// number of outputs.
import { MAX_UTXO_PER_TX_NVT } from "@/base/config/constants";
import { NVT_UTXO_TARGET_COUNT } from "../../node/methods";

export const TOVI_CONSOLIDATION_MAX_ROUNDS_PER_CYCLE = 10;
export const TOVI_CONSOLIDATION_OUTPUTS_PER_ROUND = 1;

type StagePlan = {
  /** How many outputs each transaction spends. */
  roundInputs: number[];
  utxosAfter: number;
};

/** The node reports the number of outputs only for tokens whose merging is sponsored. */
export const toviSupportsSponsoredConsolidation = (
  item: { totalNumOfUTXO?: number } | undefined,
): boolean => Number.isFinite(item?.totalNumOfUTXO);

const removedBy = (inputs: number) => inputs - TOVI_CONSOLIDATION_OUTPUTS_PER_ROUND;

export function planToviConsolidationStage(utxoCount: number): StagePlan {
  const excess = utxoCount - NVT_UTXO_TARGET_COUNT;
  if (excess <= 0) return { roundInputs: [], utxosAfter: utxoCount };
  const full = MAX_UTXO_PER_TX_NVT;
  const rounds = Math.ceil(excess / removedBy(full));
  const lastInputs = excess - (rounds - 1) * removedBy(full) + TOVI_CONSOLIDATION_OUTPUTS_PER_ROUND;
  // A stage can only merge outputs that existed before it, since its own can't be spent yet.
  const endsHere =
    rounds <= TOVI_CONSOLIDATION_MAX_ROUNDS_PER_CYCLE &&
    (rounds - 1) * full + lastInputs <= utxoCount;
  const roundInputs = endsHere
    ? [...Array<number>(rounds - 1).fill(full), lastInputs]
    : Array<number>(
        Math.min(TOVI_CONSOLIDATION_MAX_ROUNDS_PER_CYCLE, Math.floor(utxoCount / full)),
      ).fill(full);
  const removed = roundInputs.reduce((sum, inputs) => sum + removedBy(inputs), 0);
  return { roundInputs, utxosAfter: utxoCount - removed };
}

/** All stages, until there's nothing left to merge. */
export function planToviConsolidation(utxoCount: number): StagePlan[] {
  const stages: StagePlan[] = [];
  let plan = planToviConsolidationStage(utxoCount);
  while (plan.roundInputs.length > 0) {
    stages.push(plan);
    plan = planToviConsolidationStage(plan.utxosAfter);
  }
  return stages;
}
