// What a transaction costs on Tron, in sun. Forms call this while the user types, so this file must not load the Tron
// library.
import type { TronAccountResource } from "./tronReads";

const FRAME_BYTES = 3;
const RESULT_BYTES = 64;
const SIGNATURE_BYTES = 67;
const ACCOUNT_SUN = 1_000_000n;
const ACCOUNT_BANDWIDTH_SUN = 100_000n;

type Transaction = { raw_data_hex: string; signature?: readonly unknown[] };
type Resources = TronAccountResource | undefined;

/** In bytes. An unsigned transaction counts as having one signature. */
export const estimateRequiredBandwidth = ({ raw_data_hex, signature }: Transaction): number =>
  Math.ceil(raw_data_hex.length / 2) +
  FRAME_BYTES +
  RESULT_BYTES +
  SIGNATURE_BYTES * (signature?.length ?? 1);

/**
 * If neither the staked nor the free bandwidth covers all the bytes, the sender pays for every byte. A transfer that
 * creates the recipient's account has its own price.
 */
export function bandwidthFeeSun(
  bytes: number,
  resources: Resources,
  pricePerByte: number,
  recipientInactive = false,
): bigint {
  const { NetLimit = 0, NetUsed = 0, freeNetLimit = 0, freeNetUsed = 0 } = resources ?? {};
  const exceedsStaked = bytes > NetLimit - NetUsed;
  if (recipientInactive) return ACCOUNT_SUN + (exceedsStaked ? ACCOUNT_BANDWIDTH_SUN : 0n);
  const isCharged = exceedsStaked && bytes > freeNetLimit - freeNetUsed;
  return isCharged ? BigInt(bytes) * BigInt(pricePerByte) : 0n;
}

export function energyFeeSun(energy: number, resources: Resources, pricePerUnit: number): bigint {
  const { EnergyLimit = 0, EnergyUsed = 0 } = resources ?? {};
  // If the contract's owner pays a share, the rest may not be a whole number.
  const charged = BigInt(Math.ceil(energy));
  return energy > EnergyLimit - EnergyUsed ? charged * BigInt(pricePerUnit) : 0n;
}
