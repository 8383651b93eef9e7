// What is checked before a key signs away coins, on Bitcoin and Zcash alike.
import { hexToBytes } from "@noble/hashes/utils.js";
// Before the first signature, so that it comes fast.
import "../keys/curves";
import type { SelectedCoins } from "./coinSelection";
import { isCount, isTxid, outpointOf, sumOf } from "./unspentOutputs";

/** Makes the error for a reason to refuse. */
type ErrorFactory = (reason: string) => Error;

type Bounds = { maxInputs: number; smallestAmount: bigint; smallestChange: bigint };

/** The outpoints of a selection that could be signed as it stands. */
export function checkCoins(
  { inputs, amount, change, fee }: SelectedCoins,
  { maxInputs, smallestAmount, smallestChange }: Bounds,
  makeError: ErrorFactory,
): string[] {
  if (inputs.length < 1 || inputs.length > maxInputs) throw makeError("input count");
  for (const { txid, vout, value, confirmed } of inputs) {
    if (!isTxid(txid) || !isCount(vout)) throw makeError("input outpoint");
    if (typeof value !== "bigint" || value <= 0n || confirmed !== true)
      throw makeError("input value");
  }
  const outpoints = inputs.map(outpointOf);
  if (new Set(outpoints).size !== outpoints.length) throw makeError("duplicate input");
  if (amount < smallestAmount) throw makeError("amount below dust");
  if (change !== 0n && change < smallestChange) throw makeError("change below dust");
  const total = sumOf(inputs);
  if (total !== amount + change + fee) throw makeError("inputs do not balance");
  return outpoints;
}

/** Hands out the bytes of a key for one synchronous task, and wipes them at its end, however that comes. */
export function withKey<T>(
  privateKey: string,
  makeError: ErrorFactory,
  task: (key: Uint8Array) => T,
): T {
  const digits = privateKey.replace(/^0x/, "");
  // Checked here: a decoder's own message would repeat digits of the key.
  if (!/^[0-9a-f]{64}$/i.test(digits)) throw makeError("private key");
  const key = hexToBytes(digits);
  try {
    return task(key);
  } finally {
    key.fill(0);
  }
}

export const isSameBytes = (a: Uint8Array | undefined, b: Uint8Array): boolean =>
  a?.length === b.length && a.every((byte, index) => byte === b[index]);
