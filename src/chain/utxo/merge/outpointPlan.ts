// Which outputs of a user token one stage merges. It names them, so that no two of its transactions take the same.
import type { NvtUtxo } from "../../tokens/tokenClient";
import { planToviConsolidationStage } from "../consolidationPlan";

export type ToviOutpoint = Pick<NvtUtxo, "txid" | "index" | "serialNumber"> & {
  /** In sub-units of the token. */
  amount: string;
};

export type MergeRound = { inputs: ToviOutpoint[]; amountSubUnit: string };

export const toviOutpointKey = ({ txid, index }: Pick<ToviOutpoint, "txid" | "index">): string =>
  `${txid}:${index}`;

/** The smallest outputs go first: what a payment is most likely to need stays free. */
export function planToviOutpointStage(outpoints: readonly ToviOutpoint[]): {
  rounds: MergeRound[];
  utxosAfter: number;
} {
  const { roundInputs, utxosAfter } = planToviConsolidationStage(outpoints.length);
  const sorted = outpoints
    .map((outpoint) => ({ outpoint, amount: BigInt(outpoint.amount) }))
    .sort((a, b) => {
      if (a.amount !== b.amount) return a.amount < b.amount ? -1 : 1;
      return toviOutpointKey(a.outpoint) < toviOutpointKey(b.outpoint) ? -1 : 1;
    });
  let place = 0;
  const rounds = roundInputs.map((count) => {
    const taken = sorted.slice(place, (place += count));
    const sum = taken.reduce((whole, { amount }) => whole + amount, 0n);
    return { inputs: taken.map(({ outpoint }) => outpoint), amountSubUnit: String(sum) };
  });
  return { rounds, utxosAfter };
}

/** How many outputs are left after a transaction that makes one of `inputs`. */
export const toviRoundTargetCount = (count: number, inputs: number): number =>
  Math.max(1, count - (inputs - 1));
