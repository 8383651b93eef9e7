// Bitcoin's address formats and limits. Sizes are in weight units (WU) or virtual bytes (VB), amounts in satoshis, and
// fee rates in satoshis per virtual byte.
import { ripemd160 } from "@noble/hashes/legacy.js";
import { sha256 } from "@noble/hashes/sha2.js";
import { bech32, bech32m, createBase58check } from "@scure/base";
import { DEFAULT_NETWORK_MODE, type NetworkMode } from "../config/networkModes";

export type BitcoinNet = "mainnet" | "signet";
export type BitcoinScriptType = "p2wpkh" | "p2wsh" | "p2tr" | "p2pkh" | "p2sh";

/**
 * `address` is the form to store and compare: trimmed, and in lowercase if it's a witness address.
 * A failed check carries a reason instead.
 */
export type BitcoinAddressCheck =
  | { ok: true; type: BitcoinScriptType; address: string }
  | { ok: false; reason: "empty" | "unsupportedWitnessVersion" | "wrongNetwork" | "invalid" };

export const BITCOIN_DECIMALS = 8;
export const BITCOIN_COMPRESSED_PUBLIC_KEY_LENGTH = 33;
/**
 * Four weight units make one virtual byte. A transaction with one P2WPKH input and two P2WPKH
 * outputs has (42 + 272) / 4 + 2 × 31 = 140.5 VB.
 */
export const BITCOIN_TX_OVERHEAD_WU = 42;
export const BITCOIN_P2WPKH_INPUT_WU = 272;
export const BITCOIN_OUTPUT_VB: Record<BitcoinScriptType, number> = {
  p2wpkh: 31,
  p2pkh: 34,
  p2sh: 32,
  p2wsh: 43,
  p2tr: 43,
};
/** The network doesn't relay smaller outputs. */
export const BITCOIN_DUST_LIMIT_SAT: Record<BitcoinScriptType, bigint> = {
  p2wpkh: 294n,
  p2pkh: 546n,
  p2sh: 540n,
  p2wsh: 330n,
  p2tr: 330n,
};
export const BITCOIN_MIN_RELAY_FEE_RATE = 1;
export const BITCOIN_MAX_FEE_RATE = 500;
export const BITCOIN_FALLBACK_FEE_RATE: Record<BitcoinNet, number> = { mainnet: 10, signet: 1 };
export const BITCOIN_MAX_INPUTS = 200;

type BitcoinNetwork = {
  bech32: string;
  pubKeyHash: number;
  scriptHash: number;
  wif: number;
};

/** Signet uses the testnet's address formats. */
const NETWORKS: Record<BitcoinNet, BitcoinNetwork> = {
  mainnet: { bech32: "bc", pubKeyHash: 0x00, scriptHash: 0x05, wif: 0x80 },
  signet: { bech32: "tb", pubKeyHash: 0x6f, scriptHash: 0xc4, wif: 0xef },
};

/**
 * Every mode except the mainnet maps to signet, so an unfamiliar mode never produces mainnet
 * addresses.
 */
export const bitcoinNetFor = (networkMode: NetworkMode): BitcoinNet =>
  networkMode === DEFAULT_NETWORK_MODE.MAIN_NET ? "mainnet" : "signet";

export const bitcoinNetworkFor = (net: BitcoinNet): BitcoinNetwork => NETWORKS[net];

/** The address of a compressed public key, in the format that the wallet uses for its own addresses. */
export const bitcoinP2wpkhAddress = (publicKey: Uint8Array, net: BitcoinNet): string =>
  bech32.encode(NETWORKS[net].bech32, [0, ...bech32.toWords(ripemd160(sha256(publicKey)))]);

const base58check = createBase58check(sha256);
const MAX_WITNESS_VERSION = 16;

/**
 * The decoders throw on malformed text. Here that only means that the text isn't in this format,
 * so the caller can go on to the next one.
 */
const attempt = <T>(read: () => T): T | undefined => {
  try {
    return read();
  } catch {
    return undefined;
  }
};

/** Version 0 uses the older checksum, and all others the newer one (BIP-173, BIP-350). */
function witnessOf(address: string, prefix: string) {
  for (const codec of [bech32, bech32m]) {
    // Decoding verifies the checksum, rejects mixed case and returns the prefix in lowercase, so
    // an address in all caps still matches `prefix`.
    const decoded = attempt(() => codec.decode(address as `${string}1${string}`));
    // The first 5-bit word is the version and isn't part of the program. It can be as high as 31,
    // which is why the maximum is checked below.
    const [version, ...words] = decoded?.words ?? [];
    if (decoded?.prefix !== prefix || version === undefined) continue;
    const program = attempt(() => codec.fromWords(words));
    if (program && version <= MAX_WITNESS_VERSION && (version === 0) === (codec === bech32)) {
      return { version, length: program.length };
    }
  }
  return undefined;
}

/**
 * "future" means a well-formed witness address of version 2 to 16, which the wallet recognizes but
 * doesn't accept. Versions 0 and 1 with an unexpected length are undefined instead, as they're
 * simply invalid.
 */
function typeOf(address: string, net: BitcoinNet): BitcoinScriptType | "future" | undefined {
  const { bech32: prefix, pubKeyHash, scriptHash } = NETWORKS[net];
  if (address.toLowerCase().startsWith(`${prefix}1`)) {
    const { version, length = 0 } = witnessOf(address, prefix) ?? {};
    if (version === 0) return length === 20 ? "p2wpkh" : length === 32 ? "p2wsh" : undefined;
    if (version === 1) return length === 32 ? "p2tr" : undefined;
    return version !== undefined && length >= 2 && length <= 40 ? "future" : undefined;
  }
  const payload = attempt(() => base58check.decode(address));
  // One version byte and a 20-byte hash. The version byte tells the network and the script type.
  if (payload?.length !== 21) return undefined;
  if (payload[0] === pubKeyHash) return "p2pkh";
  return payload[0] === scriptHash ? "p2sh" : undefined;
}

export function validateBitcoinAddress(text: string, net: BitcoinNet): BitcoinAddressCheck {
  const address = text.trim();
  if (!address) return { ok: false, reason: "empty" };
  const type = typeOf(address, net);
  if (type === "future") return { ok: false, reason: "unsupportedWitnessVersion" };
  if (type) {
    // Case carries information in base58, so lowercasing such an address would break it. In a
    // witness address it doesn't.
    const isHashed = type === "p2pkh" || type === "p2sh";
    return { ok: true, type, address: isHashed ? address : address.toLowerCase() };
  }
  // Reached only if the address doesn't fit `net`. A future version on the other network also
  // counts, so a version 16 mainnet address is "wrongNetwork" on signet, not
  // "unsupportedWitnessVersion".
  const isOfOtherNet = typeOf(address, net === "mainnet" ? "signet" : "mainnet") !== undefined;
  return { ok: false, reason: isOfOtherNet ? "wrongNetwork" : "invalid" };
}

export const isBitcoinAddressForNet = (address: string, net: BitcoinNet): boolean =>
  validateBitcoinAddress(address, net).ok;

export function normalizeBitcoinAddress(address: string, net: BitcoinNet): string | undefined {
  const check = validateBitcoinAddress(address, net);
  return check.ok ? check.address : undefined;
}
