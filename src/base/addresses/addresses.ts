// The prefix of a main-chain address says what kind of account it belongs to.
import {
  MAX_UTXO_PER_TX_SHIELDED,
  MAX_UTXO_PER_TX_TRANSPARENT,
  PrivacyLevel,
  TRUNCATE_ADDRESS_END_CHARS,
  TRUNCATE_ADDRESS_START_CHARS,
} from "../config/constants";
import { isValidSolanaAddress } from "./solanaAddress";

// Matches a prefix followed by exactly 128 characters, with or without "0x" in front.
const prefixMatcher =
  (...prefixes: string[]) =>
  (address: string): boolean =>
    new RegExp(`^(0x)?(${prefixes.join("|")}).{128}$`, "i").test(address);

export const isDAZFullPrivacyAddress = prefixMatcher("kel01205", "kel01005");
export const isDAZPseudonymAddress = prefixMatcher("kel01206", "kel01006");
/** Pseudonym addresses with confidential tokens. */
export const isDAZPseudonymCTAddress = prefixMatcher("kel01207", "kel01007");
export const isLegacyAddress = prefixMatcher("kel3", "kel1");

/** Undefined for legacy addresses, and for anything that isn't an address. */
export function inferPrivacyLevelFromAddress(address: string): PrivacyLevel | undefined {
  if (isDAZFullPrivacyAddress(address)) return PrivacyLevel.fullPrivacy;
  if (isDAZPseudonymAddress(address) || isDAZPseudonymCTAddress(address)) {
    return PrivacyLevel.pseudonym;
  }
  return undefined;
}

type AccountKind = { privacyLevel?: PrivacyLevel; shortAddress?: string };

/** Older records have no privacy level, so it's derived from the address. */
export const getDAZAccountPrivacyLevel = (account?: AccountKind): PrivacyLevel =>
  account?.privacyLevel ||
  (isDAZFullPrivacyAddress(account?.shortAddress ?? "")
    ? PrivacyLevel.fullPrivacy
    : PrivacyLevel.pseudonym);

/** The maximum number of inputs in one of the account's transactions. */
export const getMaxUtxoPerTransaction = (account?: AccountKind): number =>
  getDAZAccountPrivacyLevel(account) === PrivacyLevel.fullPrivacy
    ? MAX_UTXO_PER_TX_SHIELDED
    : MAX_UTXO_PER_TX_TRANSPARENT;

/** Shorter parts of a copied text may not belong to the address. */
const MIN_ADDRESS_PART = 8;

/**
 * Removes white space and invisible characters, such as the line breaks in a long address and the direction marks that
 * messengers add around text. They would make an address invalid, and the user couldn't see why.
 */
export function withoutInvisible(typed: string): string {
  const text = typed.replace(/[\u200B-\u200F\u202A-\u202E\u2060-\u2069]/g, "").trim();
  const parts = text.split(/\s+/);
  const address = parts.join("");
  // Solana's addresses have no checksum. With the "2" of a numbered list in front, one could turn into someone else's.
  const isAmbiguous =
    parts.length > 1 &&
    isValidSolanaAddress(address) &&
    parts.some((part) => part.length < MIN_ADDRESS_PART || isValidSolanaAddress(part));
  return isAmbiguous ? text : address;
}

/** For addresses and transaction IDs on every chain. Strings of up to `maxLength` characters aren't shortened. */
export const truncateWalletAddress = (
  address = "",
  start = 12,
  end = 8,
  ellipsis = "...",
  maxLength = start + end + ellipsis.length,
): string =>
  address.length <= maxLength
    ? address
    : `${address.slice(0, start)}${ellipsis}${address.slice(address.length - end)}`;

/** Shortens an address the way most cards and rows show it. */
export const shortenAddress = (address: string | undefined): string =>
  truncateWalletAddress(address, TRUNCATE_ADDRESS_START_CHARS, TRUNCATE_ADDRESS_END_CHARS);
