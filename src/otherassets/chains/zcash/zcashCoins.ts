// What a Zcash transfer costs (ZIP-317): a fixed price for each logical action, so there is no rate to ask for.
import { ZCASH_DUST_ZATS, ZCASH_MAX_INPUTS } from "@/base/addresses/zcashAddress";
import {
  type CoinSelectionResult,
  type FeeRule,
  selectCoins,
  selectMaximum,
  summarizeUtxos,
  type UtxoSummary,
} from "../coinSelection";
import type { OtherAssetsUtxo } from "../unspentOutputs";

export const ZCASH_ZIP317_ACTION_ZATS = 5000n;
const GRACE_ACTIONS = 2;
const MOST_EXTRA_OUTPUTS = 8;

export const zcashZip317FeeZats = (inputs: number, outputs: number): bigint =>
  ZCASH_ZIP317_ACTION_ZATS * BigInt(Math.max(GRACE_ACTIONS, inputs, outputs));

/** Spending an output is an action of its own. */
export const isUneconomicalZcashUtxo = (value: bigint) => value <= ZCASH_ZIP317_ACTION_ZATS;
const isEconomical = (value: bigint) => !isUneconomicalZcashUtxo(value);

type Terms = {
  utxos: readonly OtherAssetsUtxo[];
  /** Outputs beside recipient and change. */
  extraOutputs?: number;
};

function ruleOf({ extraOutputs = 0 }: Terms): FeeRule {
  if (!Number.isInteger(extraOutputs) || extraOutputs < 0 || extraOutputs > MOST_EXTRA_OUTPUTS) {
    throw new Error("Invalid Zcash extra outputs");
  }
  return {
    chain: "Zcash",
    maxInputs: ZCASH_MAX_INPUTS,
    smallestAmount: ZCASH_DUST_ZATS,
    smallestChange: ZCASH_DUST_ZATS,
    isEconomical,
    fee: (inputs, withChange) => zcashZip317FeeZats(inputs, (withChange ? 2 : 1) + extraOutputs),
  };
}

export const selectZcashCoins = ({
  amount,
  ...terms
}: Terms & { amount: bigint }): CoinSelectionResult =>
  selectCoins(terms.utxos, amount, ruleOf(terms));

export const computeZcashMax = (terms: Terms): CoinSelectionResult =>
  selectMaximum(terms.utxos, ruleOf(terms));

export const summarizeZcashUtxos = (utxos: readonly OtherAssetsUtxo[]): UtxoSummary =>
  summarizeUtxos(utxos, isEconomical);
