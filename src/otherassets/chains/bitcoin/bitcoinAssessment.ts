/*
 * Works out which outputs a transfer would spend and what it would cost, without signing or
 * sending anything. The recipient is checked first, then the sender's outputs and the fee rate are
 * fetched in parallel and passed to the coin selection. A failed fee request falls back to a fixed
 * rate, but a failed read of the outputs rejects the whole assessment. A selection that can't be
 * made is returned in `result` with a reason, while invalid input throws.
 */
import {
  BITCOIN_FALLBACK_FEE_RATE,
  bitcoinNetFor,
  type BitcoinScriptType,
  validateBitcoinAddress,
} from "@/base/addresses/bitcoinAddress";
import type { NetworkMode } from "@/base/config/networkModes";
import type { CoinSelectionResult, UtxoSummary } from "../coinSelection";
import { bitcoinApi, getBitcoinUtxos } from "./bitcoinApi";
import {
  BITCOIN_UNKNOWN_RECIPIENT_TYPE,
  computeBitcoinMax,
  selectBitcoinCoins,
  summarizeBitcoinUtxos,
} from "./bitcoinCoins";
import { isBitcoinFeeRateTooHigh, pickBitcoinFeeRate } from "./bitcoinFees";

export async function getBitcoinFeeRate(networkMode: NetworkMode): Promise<number> {
  const net = bitcoinNetFor(networkMode);
  try {
    const estimates = await bitcoinApi(networkMode, "fee-estimates", { path: "/fee-estimates" });
    return pickBitcoinFeeRate(estimates, net);
  } catch (error) {
    // The error goes no further, so callers can't tell an estimated rate from the fallback.
    // `pickBitcoinFeeRate` uses the same fallback if the answer has no usable estimate.
    console.warn("Bitcoin fee estimates unavailable, using the fallback rate:", error);
    return BITCOIN_FALLBACK_FEE_RATE[net];
  }
}

type BitcoinAssessment = {
  feeRate: number;
  recipientType: BitcoinScriptType;
  summary: UtxoSummary;
  result: CoinSelectionResult;
};

function recipientTypeOf(networkMode: NetworkMode, to: string | undefined): BitcoinScriptType {
  // Only "max" gets here without a recipient, because `assessBitcoinTransfer` rejects a fixed
  // amount without one.
  if (!to) return BITCOIN_UNKNOWN_RECIPIENT_TYPE;
  const check = validateBitcoinAddress(to, bitcoinNetFor(networkMode));
  if (!check.ok) throw new Error("Invalid Bitcoin recipient address");
  return check.type;
}

/** What a transfer would spend and cost right now. "max" sends as much as possible, and works without a recipient. */
export async function assessBitcoinTransfer(
  networkMode: NetworkMode,
  {
    from,
    to,
    amount,
    firstInputs,
  }: {
    from: string;
    to?: string;
    amount: bigint | "max";
    /** Outpoints to spend before all others, if they can be spent. */
    firstInputs?: readonly string[];
  },
): Promise<BitcoinAssessment> {
  if (amount !== "max" && !to) throw new Error("Missing Bitcoin recipient address");
  const recipientType = recipientTypeOf(networkMode, to);
  const [utxos, feeRate] = await Promise.all([
    getBitcoinUtxos(networkMode, from),
    getBitcoinFeeRate(networkMode),
  ]);
  // This must come before the selection and the summary: both compute fees through
  // `bitcoinFeeFor`, which throws for a rate above the maximum. The zeros in this summary are
  // placeholders and don't mean that the address is empty.
  if (isBitcoinFeeRateTooHigh(feeRate)) {
    const summary = { spendable: 0n, pending: 0n, uneconomicalCount: 0 };
    const result = { ok: false as const, reason: "feeRateTooHigh" as const };
    return { feeRate, recipientType, summary, result };
  }
  // The outputs and the rate are read once and used for both the selection and the summary, so the
  // two describe the same state.
  const terms = { utxos, feeRate, recipientType, firstInputs };
  const result =
    amount === "max" ? computeBitcoinMax(terms) : selectBitcoinCoins({ ...terms, amount });
  return { feeRate, recipientType, summary: summarizeBitcoinUtxos(utxos, feeRate), result };
}
