// Builds the messages that users sign so that the swap relay lets them act on their orders or read their history. A
// signature is valid for one relay and one request with its body, or for the history of one address. The signing itself
// is in requestSigning.ts.
import { hexToBytes } from "@noble/hashes/utils.js";
import { ENV_CONFIG } from "@/base/config/env";
import { bytesToBase64 } from "@/base/encoding/base64";
import { sha256Hex } from "@/base/encoding/sha256Hex";

export type AddressType = "evm" | "tron";

/** Only the host name, without the port and path. */
export function sigDomainFromUrl(url: string | undefined): string {
  try {
    return new URL(url ?? "").hostname || ENV_CONFIG.SWAP_RELAY_DOMAIN;
  } catch {
    return ENV_CONFIG.SWAP_RELAY_DOMAIN;
  }
}

export const bodyHashHex = (rawBody: string | undefined): string =>
  rawBody ? sha256Hex(rawBody) : "";

export type RequestToSign = {
  domain: string;
  method: string;
  /** Relative to the relay's URL, without the query. */
  path: string;
};

export const buildRequestSigMessage = (
  { domain, method, path }: RequestToSign,
  bodyHash: string,
  issuedAt: string,
): string =>
  [
    "KelvSwap Request v1",
    `domain=${domain}`,
    `method=${method.toUpperCase()}`,
    `path=${path}`,
    `bodyHash=${bodyHash}`,
    `issuedAt=${issuedAt}`,
  ].join("\n");

export const buildHistorySigMessage = (
  domain: string,
  recipient: string,
  issuedAt: string,
): string =>
  [
    "KelvSwap History Request v1",
    `domain=${domain}`,
    `recipient=${recipient}`,
    `issuedAt=${issuedAt}`,
  ].join("\n");

export function hexToBase64(hex: string): string {
  const digits = hex.replace(/^0x/i, "");
  if (digits.length % 2 === 1) throw new Error("hexToBase64: odd-length hex input");
  return bytesToBase64(hexToBytes(digits));
}

/** The value of the `Authorization` header. */
export const signatureHeader = (
  addressType: AddressType,
  issuedAt: string,
  signature: string,
): string =>
  [
    "KelvSwap-Sig v1",
    `addressType=${addressType}`,
    `issuedAt=${issuedAt}`,
    `signature=${hexToBase64(signature)}`,
  ].join("; ");
