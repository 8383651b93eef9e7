// Plans how one balance becomes several outputs, each worth at least a chosen value. A round is one transaction that
// the account sends to itself to add some outputs. A stage is a series of rounds, after which the new outputs must be
// confirmed before they can be split again. Amounts are in sub-units of the asset.
import { BigNumber } from "bignumber.js";
import { bn, type Decimal, type DecimalInput } from "@/base/amounts/decimal";
import { DIVIDE_AMOUNT } from "@/base/config/constants";
import type { UtxoPolicy } from "../../node/dazTransaction";
import type { SplitAsset } from "../../payment/outputs/useUtxoSplitJobStore";
import { blockTime, utxoStageSec } from "../../tokens/spendWait";

export const UTXO_SPLIT_MIN_TARGET = 2;
export const UTXO_SPLIT_MAX_TARGET = 50;
export const UTXO_SPLIT_MAX_ROUNDS_PER_STAGE = 10;
/** Stands in for the token identifier, which KELV doesn't have. */
export const KELV_SPLIT_IDENTIFIER = "KELV";
export const KELV_SPLIT_UNIT_SCALE = DIVIDE_AMOUNT;

// How many outputs one transaction can add.
export const UTXO_SPLIT_PIECES_PER_ROUND = 4;
export const KELV_SPLIT_PIECES_PER_ROUND = 49;
export const KELV_SHIELDED_SPLIT_PIECES_PER_ROUND = 3;

const MIN_VALUE: Record<SplitAsset, string> = { kelv: "1000000", nvt: "1" };
export const minSplitValue = (asset: SplitAsset): string => MIN_VALUE[asset];

export function utxoSplitPiecesPerRound(asset: SplitAsset, fullPrivacy: boolean): number {
  if (asset === "nvt") return UTXO_SPLIT_PIECES_PER_ROUND;
  return fullPrivacy ? KELV_SHIELDED_SPLIT_PIECES_PER_ROUND : KELV_SPLIT_PIECES_PER_ROUND;
}

export type UtxoSplitStagePlan = {
  /** How many outputs each round adds. */
  roundPieces: number[];
  utxosAfter: number;
};

/** Each round needs an output of its own to split, so there are no more rounds than outputs. */
export function planUtxoSplitStage(
  currentCount: number,
  targetCount: number,
  piecesPerRound = UTXO_SPLIT_PIECES_PER_ROUND,
): UtxoSplitStagePlan {
  const need = targetCount - currentCount;
  if (need <= 0 || currentCount <= 0 || piecesPerRound <= 0) {
    return { roundPieces: [], utxosAfter: currentCount };
  }
  const rounds = Math.min(
    UTXO_SPLIT_MAX_ROUNDS_PER_STAGE,
    currentCount,
    Math.ceil(need / piecesPerRound),
  );
  const roundPieces = Array.from({ length: rounds }, (_, round) =>
    Math.min(piecesPerRound, need - round * piecesPerRound),
  );
  return {
    roundPieces,
    utxosAfter: currentCount + roundPieces.reduce((sum, pieces) => sum + pieces, 0),
  };
}

export function planUtxoSplit(
  currentCount: number,
  targetCount: number,
  piecesPerRound?: number,
): UtxoSplitStagePlan[] {
  const stages: UtxoSplitStagePlan[] = [];
  let stage = planUtxoSplitStage(currentCount, targetCount, piecesPerRound);
  while (stage.roundPieces.length > 0) {
    stages.push(stage);
    stage = planUtxoSplitStage(stage.utxosAfter, targetCount, piecesPerRound);
  }
  return stages;
}

const roundsOf = (stages: readonly UtxoSplitStagePlan[]): number =>
  stages.reduce((sum, { roundPieces }) => sum + roundPieces.length, 0);

export type UtxoSplitEstimate = { rounds: number; stages: number; minutes: number };

export function estimateUtxoSplit(
  currentCount: number,
  targetCount: number,
  avgBlockTimeSec: number | undefined,
  piecesPerRound?: number,
): UtxoSplitEstimate {
  const stages = planUtxoSplit(currentCount, targetCount, piecesPerRound);
  const seconds = stages.reduce(
    (sum, { roundPieces }) => sum + utxoStageSec(blockTime(avgBlockTimeSec), roundPieces.length),
    0,
  );
  return { rounds: roundsOf(stages), stages: stages.length, minutes: Math.ceil(seconds / 60) };
}

/**
 * The user was told roughly how many transactions to pay for. Outputs that are hard to split take more, but a split
 * that makes no progress must not keep paying fees.
 */
export const maxSplitRounds = (startCount: number, targetCount: number, piecesPerRound?: number) =>
  2 * roundsOf(planUtxoSplit(startCount, targetCount, piecesPerRound));

/** What each output is worth if the whole balance is split evenly. Undefined if that's too little. */
export function suggestUtxoSplitValueSubUnit(
  targetCount: number,
  spendable: DecimalInput,
  minValue: DecimalInput = "1",
): string | undefined {
  const value = bn(spendable).div(targetCount).integerValue(BigNumber.ROUND_DOWN);
  return value.isFinite() && value.gte(bn(minValue)) ? value.toFixed() : undefined;
}

type SplitRequest = {
  /** As typed. */
  targetCount: string;
  /** As typed, in whole units of the asset. */
  unitValue: string;
  unitScale: DecimalInput;
  /** The most that one transaction can spend. */
  spendableSubUnit: DecimalInput;
  currentUtxoCount?: number;
  minValueSubUnit?: string;
  piecesPerRound?: number;
  /** Set if the fees are paid from the balance being split. */
  feePerRoundSubUnit?: DecimalInput;
};

type TargetProblem =
  | "targetInvalid"
  | "targetBelowMin"
  | "targetAboveMax"
  | "targetNotAboveCurrent";
export type UtxoSplitProblem = TargetProblem | "valueInvalid" | "valueBelowMin" | "exceedsBalance";

export type UtxoSplitValidation = {
  error?: UtxoSplitProblem;
  /** Missing if the target is invalid, or the balance is too small for it. */
  suggestedValueSubUnit?: string;
  order?: { splitTargetCount: number; minChangeValueSubUnit: string; totalSubUnit: string };
};

export function parseSplitTarget(typed: string, currentCount?: number): number | TargetProblem {
  const text = typed.trim();
  const target = Number(text);
  if (!/^\d+$/.test(text) || !Number.isSafeInteger(target)) return "targetInvalid";
  if (target < UTXO_SPLIT_MIN_TARGET) return "targetBelowMin";
  if (target > UTXO_SPLIT_MAX_TARGET) return "targetAboveMax";
  return currentCount !== undefined && target <= currentCount ? "targetNotAboveCurrent" : target;
}

const notBelowZero = (amount: Decimal) => (amount.isFinite() && amount.gt(0) ? amount : bn(0));

export function validateUtxoSplit({
  targetCount,
  unitValue,
  unitScale,
  spendableSubUnit,
  currentUtxoCount,
  minValueSubUnit = "1",
  piecesPerRound,
  feePerRoundSubUnit,
}: SplitRequest): UtxoSplitValidation {
  const target = parseSplitTarget(targetCount, currentUtxoCount);
  if (typeof target === "string") return { error: target };

  const rounds = roundsOf(planUtxoSplit(currentUtxoCount ?? 1, target, piecesPerRound));
  const budget = notBelowZero(bn(spendableSubUnit).minus(bn(feePerRoundSubUnit).times(rounds)));
  const suggestedValueSubUnit = suggestUtxoSplitValueSubUnit(target, budget, minValueSubUnit);
  const withError = (error: UtxoSplitProblem) => ({ error, suggestedValueSubUnit });

  const value = bn(unitValue.trim());
  if (!value.isFinite() || value.lte(0)) return withError("valueInvalid");
  const scale = bn(unitScale).gt(0) ? bn(unitScale) : bn(1);
  const piece = value.times(scale).integerValue(BigNumber.ROUND_DOWN);
  if (piece.lt(bn(minValueSubUnit))) return withError("valueBelowMin");
  const total = piece.times(target);
  if (total.gt(budget)) return withError("exceedsBalance");
  const order = {
    splitTargetCount: target,
    minChangeValueSubUnit: piece.toFixed(),
    totalSubUnit: total.toFixed(),
  };
  return { suggestedValueSubUnit, order };
}

/** `splitTargetCount`: how many outputs the account should have after the transaction. */
export const buildUtxoSplitPolicy = (
  splitTargetCount: number,
  minChangeValue: string,
): UtxoPolicy => ({ mode: "split", splitTargetCount, minChangeValue });

/** From 0 to 100. */
export function utxoSplitPercent(
  startCount: number,
  targetCount: number,
  currentCount: number,
): number {
  const span = targetCount - startCount;
  if (span <= 0) return 100;
  return Math.round(100 * Math.min(1, Math.max(0, (currentCount - startCount) / span)));
}
