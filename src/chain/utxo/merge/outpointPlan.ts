// Which outputs of a user token one stage merges. It names them, so that no two of its transactions take the same.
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

/** The key decides between equal amounts, so that every look at one list sees the same order. */
const isBefore = (a: Counted, b: Counted): boolean =>
  a.amount === b.amount
    ? toviOutpointKey(a.outpoint) < toviOutpointKey(b.outpoint)
    : a.amount < b.amount;

/** In order. A stage takes a few dozen of what may be thousands: sorting them all would be felt on a phone. */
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

/** The smallest outputs go first: what a payment is most likely to need stays free. */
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

/** How many outputs are left after a transaction that makes one of `inputs`. */
export const toviRoundTargetCount = (count: number, inputs: number): number =>
  Math.max(1, count - (inputs - 1));
