// Zcash's transparent addresses and limits. Amounts are in zatoshis. A TEX address (ZIP-320) is another form of a
// transparent address. It only accepts transparent coins, the only kind that the wallet has.
import { ripemd160 } from "@noble/hashes/legacy.js";
import { sha256 } from "@noble/hashes/sha2.js";
import { concatBytes } from "@noble/hashes/utils.js";
import { bech32m, createBase58check } from "@scure/base";
import { DEFAULT_NETWORK_MODE, type NetworkMode } from "../config/networkModes";

export type ZcashNet = "mainnet" | "testnet";
type ZcashAddressType = "p2pkh" | "p2sh";
export type ZcashDecodedAddress = { net: ZcashNet; type: ZcashAddressType; hash: Uint8Array };
type ZcashAddressIssue = "unsupportedShielded" | "wrongNetwork" | "invalid";

export const ZCASH_COMPRESSED_PUBLIC_KEY_LENGTH = 33;
export const ZCASH_HASH160_LENGTH = 20;
export const ZCASH_COIN_TYPE: Record<ZcashNet, number> = { mainnet: 133, testnet: 1 };
export const ZCASH_DECIMALS = 8;
/** The smallest amount that can be sent or returned as change. */
export const ZCASH_DUST_ZATS = 10_000n;
export const ZCASH_MAX_INPUTS = 50;
/** A transaction expires if it isn't mined within this many blocks. */
export const ZCASH_EXPIRY_DELTA = 40;
export const ZCASH_FINAL_SEQUENCE = 0xffffffff;

/** The two bytes before the hash. */
export const ZCASH_ADDRESS_PREFIXES: Record<
  ZcashNet,
  Record<ZcashAddressType, readonly [number, number]>
> = {
  mainnet: { p2pkh: [0x1c, 0xb8], p2sh: [0x1c, 0xbd] },
  testnet: { p2pkh: [0x1d, 0x25], p2sh: [0x1c, 0xba] },
};
const TEX_PREFIXES: Record<ZcashNet, string> = { mainnet: "tex", testnet: "textest" };
const NETS: ZcashNet[] = ["mainnet", "testnet"];
const TYPES: ZcashAddressType[] = ["p2pkh", "p2sh"];

const base58check = createBase58check(sha256);

export const zcashNetFor = (networkMode: NetworkMode): ZcashNet =>
  networkMode === DEFAULT_NETWORK_MODE.MAIN_NET ? "mainnet" : "testnet";

export const zcashHash160 = (bytes: Uint8Array): Uint8Array => ripemd160(sha256(bytes));

export function encodeZcashAddress(
  hash: Uint8Array,
  net: ZcashNet,
  type: ZcashAddressType,
): string {
  if (hash.length !== ZCASH_HASH160_LENGTH) throw new Error("Zcash address hash must be 20 bytes");
  const prefix = Uint8Array.from(ZCASH_ADDRESS_PREFIXES[net][type]);
  return base58check.encode(concatBytes(prefix, hash));
}

export const zcashP2pkhAddress = (publicKey: Uint8Array, net: ZcashNet): string =>
  encodeZcashAddress(zcashHash160(publicKey), net, "p2pkh");

export const isZcashTexAddress = (text: string): boolean => /^\s*tex(test)?1/i.test(text);

export function decodeZcashTexAddress(text: string): ZcashDecodedAddress | null {
  try {
    const { prefix, words } = bech32m.decode(text.trim() as `${string}1${string}`);
    const hash = bech32m.fromWords(words);
    const net = NETS.find((name) => TEX_PREFIXES[name] === prefix);
    return net && hash.length === ZCASH_HASH160_LENGTH ? { net, type: "p2pkh", hash } : null;
  } catch {
    return null;
  }
}

export function encodeZcashTexAddress(hash: Uint8Array, net: ZcashNet): string {
  if (hash.length !== ZCASH_HASH160_LENGTH) {
    throw new Error("Zcash TEX address hash must be 20 bytes");
  }
  return bech32m.encode(TEX_PREFIXES[net], bech32m.toWords(hash));
}

export function decodeZcashAddress(text: string): ZcashDecodedAddress | null {
  if (isZcashTexAddress(text)) return decodeZcashTexAddress(text);
  let payload: Uint8Array;
  try {
    payload = base58check.decode(text.trim());
  } catch {
    return null;
  }
  if (payload.length !== 2 + ZCASH_HASH160_LENGTH) return null;
  for (const net of NETS) {
    for (const type of TYPES) {
      const [first, second] = ZCASH_ADDRESS_PREFIXES[net][type];
      if (payload[0] === first && payload[1] === second) {
        return { net, type, hash: payload.slice(2) };
      }
    }
  }
  return null;
}

/** Converts either form of a transparent address to the older one. Null if it's neither. */
export function zcashTransparentBase58Address(text: string): string | null {
  const decoded = decodeZcashAddress(text);
  return decoded && encodeZcashAddress(decoded.hash, decoded.net, decoded.type);
}

export const zcashTexToTransparent = (text: string): string | null =>
  isZcashTexAddress(text) ? zcashTransparentBase58Address(text) : null;

/** Why the address can't be paid on this network. Null if it can. */
export function zcashAddressIssue(text: string, net: ZcashNet): ZcashAddressIssue | null {
  // Payment links ("zcash:...") start like some shielded addresses.
  if (/^\s*zcash:/i.test(text)) return "invalid";
  const isShielded = /^\s*(zs1|ztestsapling1|u1|utest1|zc|zt)/i.test(text);
  if (isShielded && !isZcashTexAddress(text)) return "unsupportedShielded";
  const decoded = decodeZcashAddress(text);
  if (!decoded) return "invalid";
  return decoded.net === net ? null : "wrongNetwork";
}

export const isValidZcashAddress = (text: string, net: ZcashNet): boolean =>
  zcashAddressIssue(text, net) === null;

export function normalizeZcashAddress(text: string, net: ZcashNet): string | null {
  if (!isValidZcashAddress(text, net)) return null;
  const address = text.trim();
  return isZcashTexAddress(address) ? address.toLowerCase() : address;
}
