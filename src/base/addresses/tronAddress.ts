import { sha256 } from "@noble/hashes/sha2.js";
import { concatBytes, hexToBytes } from "@noble/hashes/utils.js";
import { createBase58check } from "@scure/base";

const PREFIX = Uint8Array.of(0x41);
const base58check = createBase58check(sha256);

/** A key's Tron address is its Ethereum address in another encoding. */
export const tronAddressOf = (evmAddress: string): string =>
  base58check.encode(concatBytes(PREFIX, hexToBytes(evmAddress.replace(/^0x/, ""))));

/** Accepts an address in base58 or as hex digits, and returns it in base58. Undefined if it's neither. */
export function parseTronRecipient(text: string): string | undefined {
  const digits = /^41([0-9a-f]{40})$/i.exec(text)?.[1];
  if (digits) return tronAddressOf(digits);
  return isTronAddress(text) ? text : undefined;
}

export function isTronAddress(text: string): boolean {
  // Decoding time grows with the square of the length.
  if (text.length !== 34) return false;
  try {
    const bytes = base58check.decode(text);
    return bytes.length === 21 && bytes[0] === PREFIX[0];
  } catch {
    return false;
  }
}
