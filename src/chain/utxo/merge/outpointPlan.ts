// Chooses which outputs of a user token one stage merges. Each transaction lists its inputs, so that no two
// transactions spend the same output.
import { planToviConsolidationStage } from "../../payment/outputs/consolidationPlan";
import type { NvtUtxo } from "../../tokens/tokenClient";

export type ToviOutpoint = Pick<NvtUtxo, "txid" | "index" | "serialNumber"> & {
  /** In sub-units of the token. */
  amount: string;
};

export type MergeRound = { inputs: ToviOutpoint[]; amountSubUnit: string };

export const toviOutpointKey = ({ txid, index }: Pick<ToviOutpoint, "txid" | "index">): string =>
  `${txid}:${index}`;

type Counted = { outpoint: ToviOutpoint; amount: bigint };

/** Outputs of equal value are sorted by key, so that the same list always comes out in the same order. */
const isBefore = (a: Counted, b: Counted): boolean =>
  a.amount === b.amount
    ? toviOutpointKey(a.outpoint) < toviOutpointKey(b.outpoint)
    : a.amount < b.amount;

/**
 * Smallest first. A stage needs a few dozen out of what may be thousands, and sorting them all would be slow on a
 * phone.
 */
function smallest(outpoints: readonly ToviOutpoint[], count: number): Counted[] {
  const found: Counted[] = [];
  for (const outpoint of outpoints) {
    const next = { outpoint, amount: BigInt(outpoint.amount) };
    const last = found.at(-1);
    if (found.length === count && last && !isBefore(next, last)) continue;
    const index = found.findIndex((other) => isBefore(next, other));
    found.splice(index < 0 ? found.length : index, 0, next);
    if (found.length > count) found.pop();
  }
  return found;
}

/** Merges the smallest outputs first, which leaves the ones that payments are most likely to need. */
export function planToviOutpointStage(outpoints: readonly ToviOutpoint[]): {
  rounds: MergeRound[];
  utxosAfter: number;
} {
  const { roundInputs, utxosAfter } = planToviConsolidationStage(outpoints.length);
  const inputCount = roundInputs.reduce((sum, inputs) => sum + inputs, 0);
  const sorted = inputCount > 0 ? smallest(outpoints, inputCount) : [];
  let start = 0;
  const rounds = roundInputs.map((count) => {
    const taken = sorted.slice(start, (start += count));
    const sum = taken.reduce((total, { amount }) => total + amount, 0n);
    return { inputs: taken.map(({ outpoint }) => outpoint), amountSubUnit: String(sum) };
  });
  return { rounds, utxosAfter };
}

/** How many outputs are left after a transaction that merges `inputs` of them into one. */
export const toviRoundTargetCount = (count: number, inputs: number): number =>
  Math.max(1, count - (inputs - 1));
