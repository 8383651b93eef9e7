// What a Bitcoin transfer costs: its size in virtual bytes times a fee rate. Rates are in satoshis per virtual byte,
// with at most two decimals. All inputs and the change are of the wallet's own type (P2WPKH).
import {
  BITCOIN_DUST_LIMIT_SAT,
  BITCOIN_FALLBACK_FEE_RATE,
  BITCOIN_MAX_FEE_RATE,
  BITCOIN_MIN_RELAY_FEE_RATE,
  BITCOIN_OUTPUT_VB,
  BITCOIN_P2WPKH_INPUT_WU,
  BITCOIN_TX_OVERHEAD_WU,
  type BitcoinNet,
  type BitcoinScriptType,
} from "@/base/addresses/bitcoinAddress";
import { fieldsOf } from "@/base/validation/fieldsOf";

export const BITCOIN_P2WPKH_INPUT_VB = BITCOIN_P2WPKH_INPUT_WU / 4;
export const BITCOIN_OP_RETURN_MAX_BYTES = 80;
const BITCOIN_HIGH_FEE_SAT = 1_000_000n;
/** Confirmation targets, in blocks. The first one that has an estimate is used. */
const TARGETS = ["3", "6"];
const MAX_INPUTS_OR_OUTPUTS = 252;

const isValidIoCount = (count: number) =>
  Number.isSafeInteger(count) && count >= 1 && count <= MAX_INPUTS_OR_OUTPUTS;

export function estimateBitcoinVsize(
  inputs: number,
  outputs: readonly BitcoinScriptType[],
): number {
  if (!isValidIoCount(inputs)) throw new Error("Invalid Bitcoin input count");
  if (!isValidIoCount(outputs.length)) throw new Error("Invalid Bitcoin output count");
  const outputBytes = outputs.reduce((sum, type) => sum + BITCOIN_OUTPUT_VB[type], 0);
  const weight = BITCOIN_TX_OVERHEAD_WU + BITCOIN_P2WPKH_INPUT_WU * inputs + 4 * outputBytes;
  return Math.ceil(weight / 4);
}

export function isValidBitcoinFeeRate(rate: number): boolean {
  if (!(rate >= BITCOIN_MIN_RELAY_FEE_RATE && rate <= BITCOIN_MAX_FEE_RATE)) return false;
  return Math.abs(rate * 100 - Math.round(rate * 100)) < 1e-6;
}

export function bitcoinFeeFor(vsize: number, rate: number): bigint {
  if (!Number.isSafeInteger(vsize) || vsize < 1) throw new Error("Invalid Bitcoin vsize");
  if (!isValidBitcoinFeeRate(rate)) throw new Error("Invalid Bitcoin fee rate");
  return (BigInt(vsize) * BigInt(Math.round(rate * 100)) + 99n) / 100n;
}

export const bitcoinTransferFee = (
  inputs: number,
  outputs: readonly BitcoinScriptType[],
  rate: number,
): bigint => bitcoinFeeFor(estimateBitcoinVsize(inputs, outputs), rate);

/** Turns an estimate into a fee rate. The result may exceed the highest valid rate: see `isBitcoinFeeRateTooHigh`. */
export function normalizeBitcoinFeeRate(estimate: unknown): number | undefined {
  if (typeof estimate !== "number" || !Number.isFinite(estimate) || estimate <= 0) return undefined;
  return Math.max(BITCOIN_MIN_RELAY_FEE_RATE, Math.ceil(estimate * 100 - 1e-6) / 100);
}

export const isBitcoinFeeRateTooHigh = (rate: number) => rate > BITCOIN_MAX_FEE_RATE;

export function pickBitcoinFeeRate(estimates: unknown, net: BitcoinNet): number {
  const rates = TARGETS.map((target) => normalizeBitcoinFeeRate(fieldsOf(estimates)[target]));
  return rates.find((rate) => rate !== undefined) ?? BITCOIN_FALLBACK_FEE_RATE[net];
}

export const bitcoinDustLimit = (type: BitcoinScriptType): bigint => BITCOIN_DUST_LIMIT_SAT[type];

/** Whether spending the output costs at least as much as it's worth. */
export const isUneconomicalUtxo = (value: bigint, rate: number) =>
  value <= bitcoinFeeFor(BITCOIN_P2WPKH_INPUT_VB, rate);

/** Whether the fee is more than half of the amount, or high in absolute terms. */
export const isBitcoinFeeHigh = (fee: bigint, amount: bigint) =>
  fee * 2n > amount || fee > BITCOIN_HIGH_FEE_SAT;

/** Whether the fee is more than a fifth above what the user saw. */
export const hasBitcoinFeeRisen = (quoted: bigint, current: bigint) => current * 5n > quoted * 6n;

const OP_RETURN = 0x6a;
const OP_PUSHDATA1 = 0x4c;
const MAX_DIRECT_PUSH_BYTES = 75;

/** The script of an output that carries data and pays no one. */
export function bitcoinOpReturnScript(data: Uint8Array): Uint8Array {
  const { length } = data;
  if (length < 1 || length > BITCOIN_OP_RETURN_MAX_BYTES) {
    throw new Error("Invalid Bitcoin OP_RETURN");
  }
  const push = length > MAX_DIRECT_PUSH_BYTES ? [OP_PUSHDATA1, length] : [length];
  return Uint8Array.from([OP_RETURN, ...push, ...data]);
}

/** Virtual bytes of the full output: value, script length, and script. */
export function bitcoinOpReturnOutputVb(data: Uint8Array | number): number {
  const bytes = typeof data === "number" ? new Uint8Array(data) : data;
  return 8 + 1 + bitcoinOpReturnScript(bytes).length;
}
