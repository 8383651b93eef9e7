// A main-chain address tells by its prefix which kind of account it belongs to.
import {
  MAX_UTXO_PER_TX_SHIELDED,
  MAX_UTXO_PER_TX_TRANSPARENT,
  PrivacyLevel,
  TRUNCATE_ADDRESS_END_CHARS,
  TRUNCATE_ADDRESS_START_CHARS,
} from "../config/constants";

// "0x" in front changes nothing: prefix and 128 further characters follow it as they do without it.
const prefixMatcher =
  (...prefixes: string[]) =>
  (address: string): boolean =>
    new RegExp(`^(0x)?(${prefixes.join("|")}).{128}$`, "i").test(address);

export const isDAZFullPrivacyAddress = prefixMatcher("kel01205", "kel01005");
export const isDAZPseudonymAddress = prefixMatcher("kel01206", "kel01006");
/** The pseudonym kind with confidential tokens. */
export const isDAZPseudonymCTAddress = prefixMatcher("kel01207", "kel01007");
export const isLegacyAddress = prefixMatcher("kel3", "kel1");

/** None for a legacy address and for anything that is no address. */
export function inferPrivacyLevelFromAddress(address: string): PrivacyLevel | undefined {
  if (isDAZFullPrivacyAddress(address)) return PrivacyLevel.fullPrivacy;
  if (isDAZPseudonymAddress(address) || isDAZPseudonymCTAddress(address)) {
    return PrivacyLevel.pseudonym;
  }
  return undefined;
}

type AccountKind = { privacyLevel?: PrivacyLevel; shortAddress?: string };

/** Older records carry no level of their own; their address tells it. */
export const getDAZAccountPrivacyLevel = (account?: AccountKind): PrivacyLevel =>
  account?.privacyLevel ||
  (isDAZFullPrivacyAddress(account?.shortAddress ?? "")
    ? PrivacyLevel.fullPrivacy
    : PrivacyLevel.pseudonym);

/** The most inputs that one transaction of the account may spend. */
export const getMaxUtxoPerTransaction = (account?: AccountKind): number =>
  getDAZAccountPrivacyLevel(account) === PrivacyLevel.fullPrivacy
    ? MAX_UTXO_PER_TX_SHIELDED
    : MAX_UTXO_PER_TX_TRANSPARENT;

/** Messengers put marks of direction and the like around a text: nobody would see why his address is wrong. */
export const withoutInvisible = (typed: string): string =>
  typed.replace(/[\u200B-\u200F\u202A-\u202E\u2060-\u2069]/g, "");

/** Serves the addresses and transaction ids of every chain. `maxLength`: the length up to which a text stays as it is. */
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

/** As most cards and rows show an address. */
export const shortenAddress = (address: string | undefined): string =>
  truncateWalletAddress(address, TRUNCATE_ADDRESS_START_CHARS, TRUNCATE_ADDRESS_END_CHARS);
