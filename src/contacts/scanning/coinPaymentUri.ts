// Payment URIs of Bitcoin (BIP-21) and Zcash (ZIP-321). If a request requires something that the wallet doesn't
// support, all of it is rejected, since paying only part of what was meant could lose the money.
import { isBitcoinAddressForNet } from "@/base/addresses/bitcoinAddress";
import { decodeZcashAddress } from "@/base/addresses/zcashAddress";

/** The amount is in coins, as a plain decimal string. */
export type CoinPayment = { address: string; amount?: string };

export const isBitcoinAddressOnAnyNet = (text: string): boolean =>
  isBitcoinAddressForNet(text, "mainnet") || isBitcoinAddressForNet(text, "signet");

export const isBareBech32BitcoinAddress = (text: string): boolean =>
  /^(bc|tb)1/i.test(text) && isBitcoinAddressOnAnyNet(text);

export const isZcashAddressOnAnyNet = (text: string): boolean => decodeZcashAddress(text) !== null;

function decodePercent(text: string): string | undefined {
  try {
    return decodeURIComponent(text);
  } catch {
    return undefined;
  }
}

/** The query's parameters, each split at its first "=". */
const parametersIn = (query = ""): [name: string, value: string][] =>
  query
    .split("&")
    .filter((part) => part !== "")
    .map((part) => {
      const [name = "", ...value] = part.split("=");
      return [name, value.join("=")];
    });

/** ".5" becomes "0.5", and "2." becomes "2". Undefined for anything but digits with at most one point. */
function plainAmount(text: string, maxDigits = ""): string | undefined {
  const isAmount = new RegExp(`^(\\d{1,${maxDigits}}(\\.\\d{0,8})?|\\.\\d{1,8})$`).test(text);
  return isAmount ? text.replace(/^\./, "0.").replace(/\.$/, "") : undefined;
}

export function parseBitcoinUri(text: string): CoinPayment | undefined {
  const [, address = "", query] = /^bitcoin:([^?]*)(?:\?(.*))?$/is.exec(text.trim()) ?? [];
  if (!isBitcoinAddressOnAnyNet(address)) return undefined;
  const payment: CoinPayment = { address };
  for (const [encoded, value] of parametersIn(query)) {
    const name = decodePercent(encoded);
    if (name === undefined || name.startsWith("req-")) return undefined;
    if (name !== "amount") continue;
    const amount = plainAmount(value);
    if (amount === undefined || payment.amount !== undefined) return undefined;
    payment.amount = amount;
  }
  return payment;
}

const BECH32_DATA = "[02-9ac-hj-np-z]";
const BASE58 = "[1-9A-HJ-NP-Za-km-z]";
const SHIELDED = [
  new RegExp(`^(zs1|ztestsapling1|u1|utest1)${BECH32_DATA}{20,}$`, "i"),
  new RegExp(`^z[ct]${BASE58}{93}$`, "i"),
];

export function parseZcashUri(text: string): CoinPayment | undefined {
  const [isUri, path = "", query] = /^zcash:([^?]*)(?:\?(.*))?$/is.exec(text.trim()) ?? [];
  if (isUri === undefined) return undefined;
  const parameters = new Map<string, string>();
  for (const encoded of parametersIn(query)) {
    const [name, value] = encoded.map(decodePercent);
    if (name === undefined || value === undefined || parameters.has(name)) return undefined;
    // A dot in the name means that the request is for several payments.
    if (name.includes(".") || name.startsWith("req-")) return undefined;
    parameters.set(name, value);
  }
  if (path !== "" && parameters.has("address")) return undefined;
  const address = decodePercent(path) || parameters.get("address");
  if (!address) return undefined;

  // The wallet can't pay shielded addresses. They're accepted here because the send form explains that to the user.
  const isShielded = SHIELDED.some((form) => form.test(address));
  if (!isShielded && (parameters.has("memo") || !isZcashAddressOnAnyNet(address))) return undefined;
  const requestedAmount = parameters.get("amount");
  if (requestedAmount === undefined) return { address };
  const amount = plainAmount(requestedAmount, "8");
  return amount === undefined ? undefined : { address, amount };
}
