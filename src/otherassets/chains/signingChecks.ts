// Checks before a key signs a transfer on Bitcoin or Zcash. Solana only uses `withKey`.
import { hexToBytes } from "@noble/hashes/utils.js";
// Without this import, the first signature would be slow.
import "../keys/curves";
import type { SelectedCoins } from "./coinSelection";
import { isCount, isTxid, outpointOf, sumOf } from "./unspentOutputs";

type ErrorFactory = (reason: string) => Error;

type Bounds = { maxInputs: number; smallestAmount: bigint; smallestChange: bigint };

/** Returns the selection's outpoints. Throws if the selection isn't safe to sign. */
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

/** Passes the key's bytes to a synchronous task, and wipes them afterward even if the task throws. */
export function withKey<T>(
  privateKey: string,
  makeError: ErrorFactory,
  task: (key: Uint8Array) => T,
): T {
  const digits = privateKey.replace(/^0x/, "");
  // Checked here, since a decoder's own message would repeat digits of the key.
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
