/*
 * Sorts a scanned text into a kind by trying one format after another; the first match wins.
 * Payment URIs and the Bitcoin and Zcash forms come first, then plain addresses by their pattern,
 * and Solana last. A text with a known URI scheme that can't be parsed ends as unknown and isn't
 * tried as anything else.
 */
import { isValidSolanaAddress } from "@/base/addresses/solanaAddress";
import {
  isBareBech32BitcoinAddress,
  isZcashAddressOnAnyNet,
  parseBitcoinUri,
  parseZcashUri,
  type CoinPayment,
} from "./coinPaymentUri";
import { parseEip681Uri } from "./evmPaymentUri";

export type ScannedQr =
  /** `chainId` is undefined if the URI doesn't specify a chain. */
  | { kind: "eip681"; address: string; chainId?: number }
  | ({ kind: "bitcoin" | "zcash" } & CoinPayment)
  | {
      kind: "evmAddress" | "tronAddress" | "kelvAddress" | "solanaAddress";
      address: string;
    }
  | { kind: "unknown"; raw: string };

/** Recognizes addresses and payment URIs. Addresses stay as written; the forms validate them. */
export function classifyScannedQr(scanned: string): ScannedQr {
  const text = scanned.trim();
  const unknown = { kind: "unknown", raw: text } as const;

  const eip681 = parseEip681Uri(text);
  // `undefined` lets the other checks go on, while any other falsy result ends the search as
  // unknown.
  if (eip681 !== undefined) return eip681 ? { kind: "eip681", ...eip681 } : unknown;
  if (/^bitcoin:/i.test(text)) {
    const payment = parseBitcoinUri(text);
    return payment ? { kind: "bitcoin", ...payment } : unknown;
  }
  if (isBareBech32BitcoinAddress(text)) return { kind: "bitcoin", address: text };
  if (/^zcash:/i.test(text)) {
    const payment = parseZcashUri(text);
    return payment ? { kind: "zcash", ...payment } : unknown;
  }
  if (isZcashAddressOnAnyNet(text)) return { kind: "zcash", address: text };
  if (/^0x[0-9a-fA-F]{40}$/.test(text)) return { kind: "evmAddress", address: text };
  if (/^T[1-9A-HJ-NP-Za-km-z]{33}$/.test(text)) return { kind: "tronAddress", address: text };
  if (/^(0x)?kel[0-9a-f]{100,}$/i.test(text)) return { kind: "kelvAddress", address: text };
  if (isValidSolanaAddress(text)) return { kind: "solanaAddress", address: text };
  return unknown;
}
