// For Bitcoin and Zcash: turns the result of selecting UTXOs for a deposit into a quote or an error.
import type { KeyedText } from "@/i18n/keys";
import type { CoinSelectionResult, SelectedCoins } from "@/otherassets/chains/coinSelection";
import type { ThorchainMinerFeeQuote } from "../depositAdapter";
import { ThorchainDepositError } from "../depositFailure";

type CoinSelector = {
  select(amount: bigint): CoinSelectionResult;
  maximum(): CoinSelectionResult;
  /** The fee of a deposit that spends one UTXO, for when there's no better estimate. */
  baseFee: bigint;
};

export function quoteCoins(
  { select, maximum, baseFee }: CoinSelector,
  amount = 0n,
): ThorchainMinerFeeQuote {
  const largest = maximum();
  const chosen = amount > 0n ? select(amount) : undefined;
  if (chosen?.ok) {
    return { ok: true, fee: chosen.fee, maxAmount: largest.ok ? largest.amount : amount };
  }
  if (!largest.ok) return { ok: false, reason: largest.reason, fee: baseFee, maxAmount: 0n };
  const { fee, amount: maxAmount } = largest;
  return chosen
    ? { ok: false, reason: chosen.reason, fee, holdback: fee, maxAmount }
    : { ok: true, fee: baseFee, maxAmount };
}

/** Throws if no UTXOs could be selected. */
export function requireCoins(
  result: CoinSelectionResult,
  textOf: (reason: Extract<CoinSelectionResult, { ok: false }>["reason"]) => KeyedText,
): SelectedCoins {
  if (result.ok) return result;
  throw new ThorchainDepositError("insufficient_funds", textOf(result.reason));
}
