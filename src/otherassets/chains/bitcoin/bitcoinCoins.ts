// Selects the outputs that pay for a Bitcoin transfer.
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

/** The largest type of output, so that the fee is enough for any recipient. */
export const BITCOIN_UNKNOWN_RECIPIENT_TYPE: BitcoinScriptType = "p2wsh";

type Terms = {
  utxos: readonly OtherAssetsUtxo[];
  feeRate: number;
  recipientType: BitcoinScriptType;
  /** Virtual bytes of outputs other than the recipient's and the change. */
  extraOutputVb?: number;
  /** Outpoints to spend before all others, if they can be spent. */
  firstInputs?: readonly string[];
};

/** The check runs on thousands of outputs, so the cost of spending one is computed only once. */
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
  /** Adds the size that the fee was computed for. */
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
