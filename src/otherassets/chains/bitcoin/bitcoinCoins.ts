// Which outputs pay for a Bitcoin transfer, and what is left for the fee.
import {
  BITCOIN_MAX_FEE_RATE,
  BITCOIN_MAX_INPUTS,
  type BitcoinScriptType,
} from "@/base/addresses/bitcoinAddress";
import {
  type CoinSelectionResult,
  type FeeRule,
  selectCoins,
  selectMaximum,
  summarizeUtxos,
  type UtxoSummary,
} from "../coinSelection";
import { isCount, type OtherAssetsUtxo } from "../unspentOutputs";
import {
  BITCOIN_P2WPKH_INPUT_VB,
  bitcoinDustLimit,
  bitcoinFeeFor,
  estimateBitcoinVsize,
} from "./bitcoinFees";

/** The largest kind of output, so that the fee is enough whoever is paid. */
export const BITCOIN_UNKNOWN_RECIPIENT_TYPE: BitcoinScriptType = "p2wsh";

type Terms = {
  utxos: readonly OtherAssetsUtxo[];
  feeRate: number;
  recipientType: BitcoinScriptType;
  /** Virtual bytes of outputs beside recipient and change. */
  extraOutputVb?: number;
  /** Outpoints that are spent before all others, while they can be. */
  firstInputs?: readonly string[];
};

/** Asked for thousands of outputs, so the cost of spending one is computed once. */
function createIsEconomicalCheck(feeRate: number) {
  const cost = bitcoinFeeFor(BITCOIN_P2WPKH_INPUT_VB, feeRate);
  return (value: bigint) => value > cost;
}

function rulesOf({ feeRate, recipientType, extraOutputVb = 0, firstInputs }: Terms) {
  const isEconomical = createIsEconomicalCheck(feeRate);
  if (!isCount(extraOutputVb)) throw new Error("Invalid Bitcoin extra output size");
  const vsize = (inputs: number, withChange: boolean) =>
    estimateBitcoinVsize(inputs, withChange ? [recipientType, "p2wpkh"] : [recipientType]) +
    extraOutputVb;
  const rule: FeeRule = {
    chain: "Bitcoin",
    maxInputs: BITCOIN_MAX_INPUTS,
    smallestAmount: bitcoinDustLimit(recipientType),
    smallestChange: bitcoinDustLimit("p2wpkh"),
    isEconomical,
    firstInputs,
    fee: (inputs, withChange) => bitcoinFeeFor(vsize(inputs, withChange), feeRate),
    highestFee: (inputs) => bitcoinFeeFor(vsize(inputs, false), BITCOIN_MAX_FEE_RATE),
    plainFee: (inputs) => bitcoinFeeFor(estimateBitcoinVsize(inputs, [recipientType]), feeRate),
  };
  /** The size belongs to the fee that was computed for it. */
  const withVsize = (result: CoinSelectionResult): CoinSelectionResult =>
    result.ok ? { ...result, vsize: vsize(result.inputs.length, result.change > 0n) } : result;
  return { rule, withVsize };
}

export function selectBitcoinCoins({
  amount,
  ...terms
}: Terms & { amount: bigint }): CoinSelectionResult {
  const { rule, withVsize } = rulesOf(terms);
  return withVsize(selectCoins(terms.utxos, amount, rule));
}

export function computeBitcoinMax(terms: Terms): CoinSelectionResult {
  const { rule, withVsize } = rulesOf(terms);
  return withVsize(selectMaximum(terms.utxos, rule));
}

export function summarizeBitcoinUtxos(
  utxos: readonly OtherAssetsUtxo[],
  feeRate: number,
): UtxoSummary {
  return summarizeUtxos(utxos, createIsEconomicalCheck(feeRate));
}
