// Selects the outputs that pay for a transfer: first those that the caller asks for, then the largest. Bitcoin and
// Zcash differ only in their fee rule. Every selection balances: the inputs equal the amount, change, and fee.
import type { IndexerChain } from "./indexerApi";
import { type OtherAssetsUtxo, outpointOf, sumOf } from "./unspentOutputs";

export type SelectionFailure =
  | "amountBelowDust"
  | "insufficientFunds"
  | "tooManyInputs"
  /** There are enough funds, but some are still unconfirmed. */
  | "awaitingConfirmation"
  /** No confirmed output is worth the cost of spending it. */
  | "uneconomicalOnly"
  | "feeRateTooHigh";

export type SelectedCoins = {
  ok: true;
  /** In the order in which they're spent. */
  inputs: OtherAssetsUtxo[];
  amount: bigint;
  /** 0 if there's no change output. */
  change: bigint;
  fee: bigint;
  /** Bitcoin: the virtual bytes that the fee was computed for. */
  vsize?: number;
  /** There are more outputs than one transaction may spend, so this isn't the full balance. */
  cappedByMaxInputs?: boolean;
};

export type CoinSelectionResult = SelectedCoins | { ok: false; reason: SelectionFailure };

export type FeeRule = {
  chain: IndexerChain;
  maxInputs: number;
  /** The smallest amount that the recipient may get. */
  smallestAmount: bigint;
  smallestChange: bigint;
  /** False if the output isn't worth the cost of spending it. */
  isEconomical(value: bigint): boolean;
  fee(inputs: number, withChange: boolean): bigint;
  /** The highest fee for a transfer without a change output. */
  highestFee?(inputs: number): bigint;
  /** Used after a failed selection, to see whether the pending outputs would have been enough. */
  plainFee?(inputs: number): bigint;
  /** Outpoints to spend before all others, if they can be spent. */
  firstInputs?: readonly string[];
};

const textOrder = (a: string, b: string) => (a < b ? -1 : a > b ? 1 : 0);

/** Breaks ties, so that the same outputs always give the same selection. */
const byValue = (a: OtherAssetsUtxo, b: OtherAssetsUtxo) =>
  a.value === b.value ? textOrder(a.txid, b.txid) || a.vout - b.vout : a.value > b.value ? -1 : 1;

/** Unconfirmed outputs are never spent, since the transaction that created them may still disappear. */
function candidatesOf(utxos: readonly OtherAssetsUtxo[], rule: FeeRule): OtherAssetsUtxo[] {
  const candidates = utxos
    .filter(({ value, confirmed }) => confirmed && rule.isEconomical(value))
    .sort(byValue);
  const { firstInputs = [] } = rule;
  const isFirst = (utxo: OtherAssetsUtxo) => firstInputs.includes(outpointOf(utxo));
  return firstInputs.length > 0
    ? [...candidates.filter(isFirst), ...candidates.filter((utxo) => !isFirst(utxo))]
    : candidates;
}

function failure(
  utxos: readonly OtherAssetsUtxo[],
  candidates: readonly OtherAssetsUtxo[],
  amount: bigint,
  { maxInputs, isEconomical, fee, plainFee = (inputs) => fee(inputs, false) }: FeeRule,
): CoinSelectionResult {
  const because = (reason: SelectionFailure) => ({ ok: false as const, reason });
  if (candidates.length > maxInputs && sumOf(candidates) > amount) return because("tooManyInputs");

  const economical = utxos.filter(({ value }) => isEconomical(value));
  if (economical.some(({ confirmed }) => !confirmed)) {
    const largest = economical.sort(byValue).slice(0, maxInputs);
    if (sumOf(largest) - plainFee(largest.length) >= amount) return because("awaitingConfirmation");
  }
  const noneConfirmed = !utxos.some(({ confirmed }) => confirmed);
  return because(candidates.length > 0 || noneConfirmed ? "insufficientFunds" : "uneconomicalOnly");
}

function success(chain: IndexerChain, result: Omit<SelectedCoins, "ok">): SelectedCoins {
  const { inputs, amount, change, fee } = result;
  if (sumOf(inputs) !== amount + change + fee || fee <= 0n || change < 0n) {
    throw new Error(`${chain} coin selection does not balance`);
  }
  return { ok: true, ...result };
}

export function selectCoins(
  utxos: readonly OtherAssetsUtxo[],
  amount: bigint,
  rule: FeeRule,
): CoinSelectionResult {
  const { chain, smallestAmount, smallestChange, maxInputs, isEconomical, highestFee } = rule;
  if (amount < smallestAmount) return { ok: false, reason: "amountBelowDust" };
  const candidates = candidatesOf(utxos, rule);
  let total = 0n;
  for (let count = 1; count <= Math.min(candidates.length, maxInputs); count += 1) {
    total += candidates[count - 1]!.value;
    const feeWithChange = rule.fee(count, true);
    const change = total - amount - feeWithChange;
    const select = (ofChange: bigint, fee: bigint) =>
      success(chain, { inputs: candidates.slice(0, count), amount, change: ofChange, fee });

    if (change >= smallestChange && isEconomical(change)) return select(change, feeWithChange);
    const surplus = total - amount;
    if (surplus < rule.fee(count, false)) continue;
    if (!highestFee || surplus <= highestFee(count)) return select(0n, surplus);
    // Change that's hardly worth spending is still better than an excessive fee.
    if (change >= smallestChange) return select(change, feeWithChange);
  }
  return failure(utxos, candidates, amount, rule);
}

/** The largest amount that one transaction can send. */
export function selectMaximum(
  utxos: readonly OtherAssetsUtxo[],
  rule: FeeRule,
): CoinSelectionResult {
  const candidates = candidatesOf(utxos, rule);
  const inputs = candidates.slice(0, rule.maxInputs);
  if (inputs.length > 0) {
    const fee = rule.fee(inputs.length, false);
    const amount = sumOf(inputs) - fee;
    if (amount >= rule.smallestAmount) {
      const cappedByMaxInputs = candidates.length > inputs.length;
      return success(rule.chain, { inputs, amount, change: 0n, fee, cappedByMaxInputs });
    }
  }
  return failure(utxos, candidates, rule.smallestAmount, rule);
}

export type UtxoSummary = { spendable: bigint; pending: bigint; uneconomicalCount: number };

export function summarizeUtxos(
  utxos: readonly OtherAssetsUtxo[],
  isEconomical: (value: bigint) => boolean,
): UtxoSummary {
  const economical = utxos.filter(({ value }) => isEconomical(value));
  return {
    spendable: sumOf(economical.filter(({ confirmed }) => confirmed)),
    pending: sumOf(economical.filter(({ confirmed }) => !confirmed)),
    uneconomicalCount: utxos.length - economical.length,
  };
}
