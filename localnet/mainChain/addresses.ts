// The forms of a main-chain address. The short one is a prefix and 64 bytes that identify the owner. The long one
// contains the same bytes, so each can be derived from the other.
import { createHash } from "node:crypto";
import { NETWORKS, type NetworkName } from "./networks";

const KIND_CODES = { legacy: "01", fullPrivacy: "05", pseudonym: "06", pseudonymCT: "07" };

export type AddressKind = keyof typeof KIND_CODES;
export type Address = { kind: AddressKind; body: string };

const LONG_DIGITS = 2836;
const kinds = Object.keys(KIND_CODES) as AddressKind[];
const kindOf = (code: string | undefined) => kinds.find((kind) => KIND_CODES[kind] === code);

/**
 * Both kinds of pseudonym addresses belong to the same account. Older wallets only know the kind without confidential
 * tokens.
 */
const ownerKind = (kind: AddressKind) => (kind === "pseudonym" ? "pseudonymCT" : kind);

export const addressFor = (kind: AddressKind, publicKey: string): Address => ({
  kind,
  body: createHash("sha512")
    .update(`${ownerKind(kind)}:${publicKey}`)
    .digest("hex"),
});

export function shortAddress(network: NetworkName, { kind, body }: Address): string {
  const { legacy, own } = NETWORKS[network].prefix;
  return `${kind === "legacy" ? legacy : own + KIND_CODES[kind]}${body}`;
}

export function longAddress({ kind, body }: Address): string {
  const prefix = KIND_CODES[kind] + body;
  const rest = createHash("shake256", { outputLength: (LONG_DIGITS - prefix.length) / 2 });
  return `02${prefix}${rest.update(prefix).digest("hex")}`;
}

/**
 * Accepts both forms in any letter case, with or without "0x". Undefined for a short address with another network's
 * prefix.
 */
export function parseAddress(network: NetworkName, text: string): Address | undefined {
  const digits = text.toLowerCase().replace(/^0x/, "");
  const long = /^02([0-9a-f]{2})([0-9a-f]{128})[0-9a-f]+$/.exec(digits);
  if (long) {
    const address = { kind: kindOf(long[1]), body: long[2] } as Address;
    return address.kind && longAddress(address) === digits ? address : undefined;
  }
  const body = digits.slice(-128);
  return kinds
    .map((kind) => ({ kind, body }))
    .find((address) => /^[0-9a-f]{128}$/.test(body) && shortAddress(network, address) === digits);
}

/** The same string for all addresses of one account. */
export const ownerOf = (network: NetworkName, { kind, body }: Address): string =>
  shortAddress(network, { kind: ownerKind(kind), body });

/** Identifies an output's owner where the address itself isn't disclosed. */
export const fingerprintOf = (owner: string): string =>
  createHash("sha256").update(owner).digest("hex").slice(0, 40);
