// Checks amounts and totals. Amounts are decimal strings. Commas are rejected, since 1,000 must not become 1.
import { withAsciiNumbers } from "@/base/amounts/asciiDigits";
import { bn } from "@/base/amounts/decimal";
import type { BrelRemitCorridorRecord, BrelRemitSettingsRecord } from "../../client/remitCalls";
import type { RemitMessage } from "../form/remitMessage";

const WITHOUT_CENTS = ["VND", "IDR", "JPY", "KRW"];

/** A single typed comma becomes a point, since many number pads have no point. Commas in pasted amounts stay. */
export function typedRemitAmount(typed: string, before: string): string {
  const text = withAsciiNumbers(typed);
  const start = text.split("").findIndex((char, index) => char !== before[index]);
  const rest = text.slice(start + 1);
  const isTypedComma =
    text[start] === "," && before.length >= start + rest.length && before.endsWith(rest);
  return isTypedComma ? `${text.slice(0, start)}.${rest}` : text;
}

/** The amount as typed, or undefined if it isn't a number above 0. */
function positiveDecimal(text = ""): string | undefined {
  const amount = text.trim();
  const value = /^\d*\.?\d*$/.test(amount) ? bn(amount) : bn(0);
  return value.isFinite() && value.gt(0) ? amount : undefined;
}

/** The amount in sub-units, or undefined if it's invalid or not a whole number of them. */
export function remitSubUnits(text: string | undefined, unitScale: number | string) {
  const amount = positiveDecimal(text);
  const subUnits = amount === undefined ? undefined : bn(amount).times(unitScale);
  return subUnits?.isInteger() ? subUnits.toFixed() : undefined;
}

const payoutDecimals = (currency: string): 0 | 2 =>
  WITHOUT_CENTS.includes(currency.trim().toUpperCase()) ? 0 : 2;

/** Why the recipient can't get this amount, or undefined if it's fine. */
export function validateReceiverAmount(
  settings: BrelRemitSettingsRecord,
  corridor: BrelRemitCorridorRecord,
  text: string,
): RemitMessage | undefined {
  if (!settings.enabled) return { key: "remit:validation.disabled" };
  if (!text.trim()) return { key: "remit:validation.required" };
  const amount = positiveDecimal(text);
  if (amount === undefined) return { key: "remit:validation.amountInvalid" };
  const { payout_currency: symbol, min_quota: least, max_quota: most } = corridor;
  const decimals = payoutDecimals(symbol);
  if ((amount.split(".")[1] ?? "").length > decimals) {
    return { key: "remit:validation.amountPrecision", params: { decimals } };
  }
  if (bn(least).gt(0) && bn(amount).lt(bn(least))) {
    return { key: "remit:validation.amountMin", params: { amount: least, symbol } };
  }
  if (bn(most).gt(0) && bn(amount).gt(bn(most))) {
    return { key: "remit:validation.amountMax", params: { amount: most, symbol } };
  }
  return undefined;
}

/** Why the total can't be paid, or undefined if it's fine. Both amounts are in tokens. */
export function validateRemitTotal(
  total: string | undefined,
  spendable: string,
  unitScale: number | string,
): RemitMessage | undefined {
  if (remitSubUnits(total, unitScale) === undefined) {
    return { key: "remit:validation.amountUnitScale" };
  }
  return bn(total).gt(bn(spendable)) ? { key: "remit:validation.amountOverSpendable" } : undefined;
}

export const remitTotalFee = (flat: string | undefined, percent: string | undefined): string =>
  bn(flat).plus(bn(percent)).toFixed();
