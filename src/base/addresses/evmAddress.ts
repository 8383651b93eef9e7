// Addresses on Ethereum and similar chains: "0x" and 40 hex digits, whose capitalization is a checksum (EIP-55).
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

/** An address in all lowercase or all caps has no checksum to verify. */
export function isEvmAddress(address: string): boolean {
  const digits = /^0x([0-9a-f]{40})$/i.exec(address)?.[1];
  if (!digits) return false;
  const isPlain = digits === digits.toLowerCase() || digits === digits.toUpperCase();
  return isPlain || withEvmChecksum(address) === address;
}

/** For recipients that the user types: they must be all lowercase, or have the right checksum. */
export const isEvmRecipient = (address: string): boolean =>
  isEvmAddress(address) &&
  (address === address.toLowerCase() || address === withEvmChecksum(address));

/**
 * For addresses that were saved or come from elsewhere. Adds the checksum to an address in all caps, and returns
 * everything else unchanged.
 */
export const asEvmRecipient = (address: string): string =>
  isEvmAddress(address) && !isEvmRecipient(address) ? withEvmChecksum(address) : address;

/** For calls that pay or sign: returns the address with its checksum, or throws if it's invalid. */
export function checkedEvmAddress(address: string): `0x${string}` {
  if (!isEvmAddress(address)) throw new Error(`Address "${address}" is invalid.`);
  return withEvmChecksum(address) as `0x${string}`;
}

/**
 * Returns the same string however an EVM address is capitalized, since its case is only a checksum. Other chains'
 * addresses are returned unchanged.
 */
export const normalizeAddressCase = (address: string): string =>
  /^0x/i.test(address) ? address.toLowerCase() : address;

/** Ignores case, which is only a checksum in EVM addresses. */
export const isSameAddress = (one: string | undefined, other: string | undefined): boolean =>
  one?.toLowerCase() === other?.toLowerCase();
