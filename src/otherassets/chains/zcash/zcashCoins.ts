// What a Zcash transfer costs (ZIP-317): a fixed price per logical action, so there's no fee rate to request. Outputs
// count by size, so a memo can add several actions.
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
/** Size of an output that pays an address. */
const OUTPUT_BYTES = 34;
/** Size of an output's amount and script length. */
const FRAME_BYTES = 9;
export const ZCASH_OP_RETURN_MAX_BYTES = 80;
const MAX_DIRECT_PUSH_BYTES = 75;

/** The script of an output that holds a memo and pays no one. */
export function zcashOpReturnScript(data: Uint8Array): Uint8Array {
  const { length } = data;
  if (length < 1 || length > ZCASH_OP_RETURN_MAX_BYTES) throw new Error("Invalid Zcash OP_RETURN");
  const push = length > MAX_DIRECT_PUSH_BYTES ? [0x4c, length] : [length];
  return Uint8Array.of(0x6a, ...push, ...data);
}

/** `outputs` counts only those that pay addresses. A memo has its own output. */
export function zcashZip317FeeZats(inputs: number, outputs: number, memoBytes = 0): bigint {
  const memo = memoBytes && FRAME_BYTES + zcashOpReturnScript(new Uint8Array(memoBytes)).length;
  const outputActions = Math.ceil((outputs * OUTPUT_BYTES + memo) / OUTPUT_BYTES);
  return ZCASH_ZIP317_ACTION_ZATS * BigInt(Math.max(GRACE_ACTIONS, inputs, outputActions));
}

/** Spending an output costs one action. */
export const isUneconomicalZcashUtxo = (value: bigint) => value <= ZCASH_ZIP317_ACTION_ZATS;
const isEconomical = (value: bigint) => !isUneconomicalZcashUtxo(value);

type Terms = {
  utxos: readonly OtherAssetsUtxo[];
  /** Length of the memo, if there is one. */
  memoBytes?: number;
};

function ruleOf({ memoBytes }: Terms): FeeRule {
  return {
    chain: "Zcash",
    maxInputs: ZCASH_MAX_INPUTS,
    smallestAmount: ZCASH_DUST_ZATS,
    smallestChange: ZCASH_DUST_ZATS,
    isEconomical,
    fee: (inputs, withChange) => zcashZip317FeeZats(inputs, withChange ? 2 : 1, memoBytes),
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
