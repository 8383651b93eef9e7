// Which outputs a payment spends, and into how many its change is split.
import { z } from "zod";
import { amountSchema } from "./schemas";
import type { Coin } from "./ledger";
import { ChainError } from "./chainError";
import { KELV } from "./tokens";

const count = z.int().positive();

export const utxoPolicySchema = z.discriminatedUnion("mode", [
  z.object({
    mode: z.literal("auto"),
    splitTargetCount: count.optional(),
    consolidateTargetCount: count.optional(),
  }),
  z.object({ mode: z.literal("consolidate"), consolidateTargetCount: count }),
  /**
   * Splits the change to bring the account to `splitTargetCount` outputs. Each piece is worth at least
   * `minChangeValue`.
   */
  z.object({ mode: z.literal("split"), splitTargetCount: count, minChangeValue: amountSchema }),
]);

export type UtxoPolicy = z.output<typeof utxoPolicySchema>;

/** An account's outputs of one asset. */
export type AccountUtxos = {
  asset: string;
  coins: readonly Coin[];
  isSpendable: (coin: Coin) => boolean;
};

type Choice = { inputs: Coin[]; change: bigint[] };

export const sum = (coins: readonly Coin[]) => coins.reduce((all, coin) => all + coin.amount, 0n);

/** Equal amounts are sorted by ID, so that the same state always gives the same order. */
export const byAmount = (a: Coin, b: Coin): number =>
  a.amount < b.amount || (a.amount === b.amount && a.id < b.id) ? -1 : 1;

/** The most that one transaction can spend now. */
export const maxSpendable = (free: readonly Coin[], maxInputs: number): bigint =>
  sum([...free].sort(byAmount).slice(-maxInputs));

function shortfall(
  { asset, coins, isSpendable }: AccountUtxos,
  need: bigint,
  fee: bigint,
): ChainError {
  if (asset === KELV && sum(coins) < fee) {
    return new ChainError("noKelvForFee", "The KELV balance cannot pay the network fee.");
  }
  if (sum(coins) < need) {
    return new ChainError("tooLittle", "The balance cannot cover amount and fee.");
  }
  return sum(coins.filter(isSpendable)) < need
    ? new ChainError("locked", "Some funds are locked until their transaction has its blocks.")
    : new ChainError("tooLittle", "One transaction cannot take that many outputs.");
}

/**
 * Prefers the smallest single output that's enough, since that locks the least. Otherwise spends the largest ones.
 * Undefined if they aren't enough.
 */
function cover(sorted: readonly Coin[], need: bigint, maxInputs: number): Coin[] | undefined {
  const single = sorted.find((coin) => coin.amount >= need);
  if (single) return [single];
  const taken: Coin[] = [];
  for (const coin of sorted.slice(-maxInputs).reverse()) {
    taken.push(coin);
    if (sum(taken) >= need) return taken;
  }
  return undefined;
}

/** Equal parts. The last one gets the remainder. */
function splitEvenly(whole: bigint, parts: number): bigint[] {
  if (whole === 0n) return [];
  const fitting = whole < BigInt(parts) ? 1 : parts;
  const part = whole / BigInt(fitting);
  return [...Array<bigint>(fitting - 1).fill(part), whole - part * BigInt(fitting - 1)];
}

/** Parts worth `piece` each. The last one gets the remainder, and can be split again later. */
const splitByValue = (whole: bigint, parts: number, piece: bigint): bigint[] => [
  ...Array<bigint>(parts - 1).fill(piece),
  whole - piece * BigInt(parts - 1),
];

type Need = {
  /** What the payment sends, without the fee. */
  amount: bigint;
  fee: bigint;
  maxInputs: number;
  maxOutputs: number;
  policy: UtxoPolicy;
  /** The exact outputs to spend. */
  named?: Coin[];
};

export function chooseCoins(utxos: AccountUtxos, order: Need): Choice {
  const { amount, fee, maxInputs, maxOutputs, policy, named } = order;
  const need = amount + fee;
  const sorted = utxos.coins.filter(utxos.isSpendable).sort(byAmount);
  const total = utxos.coins.length;
  const makeError = () => shortfall(utxos, need, fee);

  if (named) {
    if (named.length > maxInputs) throw new ChainError("invalid", "Too many outputs are named.");
    if (named.some((coin) => !utxos.isSpendable(coin))) {
      throw new ChainError("locked", "A named output is locked or spent.");
    }
    if (sum(named) < need) throw new ChainError("tooLittle", "The named outputs do not suffice.");
    return { inputs: named, change: splitEvenly(sum(named) - need, 1) };
  }

  if (policy.mode === "consolidate") {
    const merged = Math.min(maxInputs, Math.max(1, total - policy.consolidateTargetCount + 1));
    const smallest = sorted.slice(0, merged);
    const inputs = sum(smallest) >= need ? smallest : cover(sorted, need, maxInputs);
    if (!inputs) throw makeError();
    if (merged > 1 && inputs.length === 1) {
      throw new ChainError("locked", "There are no two outputs to merge yet.");
    }
    return { inputs, change: splitEvenly(sum(inputs) - need, 1) };
  }

  if (policy.mode === "split") {
    const piece = policy.minChangeValue;
    const added = Math.max(1, policy.splitTargetCount - total);
    // The account pays itself, so the payment counts as one of the pieces. Each output that's spent needs one more
    // piece to replace it.
    const whole = (outputs: number) => piece * BigInt(outputs) + fee;
    const inputs =
      cover(sorted, whole(added + 1), 1) ??
      cover(sorted, whole(Math.min(added + maxInputs, maxOutputs)), maxInputs) ??
      sorted.slice(-maxInputs);
    const rest = sum(inputs) - need;
    const parts = Math.min(
      added + inputs.length - 1,
      maxOutputs - 1,
      rest > 0n && piece > 0n ? Number(rest / piece) : 0,
    );
    if (inputs.length === 0 || parts < inputs.length) throw makeError();
    return { inputs, change: splitByValue(rest, parts, piece) };
  }

  const inputs = cover(sorted, need, maxInputs);
  if (!inputs) throw makeError();
  const { splitTargetCount = 1, consolidateTargetCount = Infinity } = policy;
  // While there are too many outputs, small ones are spent as well. While there are too few, the change is split.
  for (const coin of sorted) {
    if (total - inputs.length + 1 <= consolidateTargetCount || inputs.length >= maxInputs) break;
    if (!inputs.includes(coin)) inputs.push(coin);
  }
  const parts = Math.max(1, Math.min(splitTargetCount - (total - inputs.length), maxOutputs - 1));
  return { inputs, change: splitEvenly(sum(inputs) - need, parts) };
}
