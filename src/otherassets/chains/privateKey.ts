import type { Hex } from "viem";

/** Adds the "0x" prefix that clients of EVM chains expect. */
export function normalizePrivateKey(key: string): Hex {
  const digits = key.startsWith("0x") ? key.slice(2) : key;
  if (!/^[0-9a-f]{64}$/i.test(digits)) throw new Error("Invalid private key format");
  return `0x${digits}`;
}
