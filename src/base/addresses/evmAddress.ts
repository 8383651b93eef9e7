// Addresses on chains of Ethereum's kind: "0x" and 40 hexadecimal digits, whose upper and lower case is a
// checksum (EIP-55).
import { keccak_256 } from "@noble/hashes/sha3.js";
import { bytesToHex, utf8ToBytes } from "@noble/hashes/utils.js";

export function withEvmChecksum(address: string): string {
  const digits = address.slice(2).toLowerCase();
  const hash = bytesToHex(keccak_256(utf8ToBytes(digits)));
  const cased = Array.from(digits, (digit, index) =>
    hash.charAt(index) >= "8" ? digit.toUpperCase() : digit,
  );
  return `0x${cased.join("")}`;
}

/** In a single case there is no checksum to be wrong. */
export function isEvmAddress(address: string): boolean {
  const digits = /^0x([0-9a-f]{40})$/i.exec(address)?.[1];
  if (!digits) return false;
  const isPlain = digits === digits.toLowerCase() || digits === digits.toUpperCase();
  return isPlain || withEvmChecksum(address) === address;
}

/** For a recipient that somebody has typed: in capitals throughout there is no checksum that could be right. */
export const isEvmRecipient = (address: string): boolean =>
  isEvmAddress(address) &&
  (address === address.toLowerCase() || address === withEvmChecksum(address));

/** For what was saved or named elsewhere: in capitals it gets its checksum. Any other text stays. */
export const asEvmRecipient = (address: string): string =>
  isEvmAddress(address) && !isEvmRecipient(address) ? withEvmChecksum(address) : address;

/** With its checksum, for calls that pay or sign; throws for a text that is none. */
export function checkedEvmAddress(address: string): `0x${string}` {
  if (!isEvmAddress(address)) throw new Error(`Address "${address}" is invalid.`);
  return withEvmChecksum(address) as `0x${string}`;
}

/** The same text however the address is written: on EVM chains the case is only a checksum. Other chains' stay. */
export const normalizeAddressCase = (address: string): string =>
  /^0x/i.test(address) ? address.toLowerCase() : address;

/** The case of an address is only a checksum. */
export const isSameAddress = (one: string | undefined, other: string | undefined): boolean =>
  one?.toLowerCase() === other?.toLowerCase();
