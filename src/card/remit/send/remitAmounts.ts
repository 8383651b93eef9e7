// What may be sent, and what it costs. Amounts are decimal texts: a comma is refused, for 1,000 must not become 1.
import { bn } from "@/base/amounts/decimal";
import type { BrelRemitCorridorRecord, BrelRemitSettingsRecord } from "../../client/remitCalls";
import type { RemitMessage } from "../form/remitMessage";

const WITHOUT_CENTS = ["VND", "IDR", "JPY", "KRW"];

/** An amount above 0 as it was typed; nothing for any other text. */
function positiveDecimal(text = ""): string | undefined {
  const amount = text.trim();
  const value = /^\d*\.?\d*$/.test(amount) ? bn(amount) : bn(0);
  return value.isFinite() && value.gt(0) ? amount : undefined;
}

/** Whole sub-units of the token; nothing when the amount can't be sent just as it stands. */
export function remitSubUnits(text: string | undefined, unitScale: number | string) {
  const amount = positiveDecimal(text);
  const subUnits = amount === undefined ? undefined : bn(amount).times(unitScale);
  return subUnits?.isInteger() ? subUnits.toFixed() : undefined;
}

const payoutDecimals = (currency: string): 0 | 2 =>
  WITHOUT_CENTS.includes(currency.trim().toUpperCase()) ? 0 : 2;

/** What speaks against the amount that the recipient is to get. */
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

/** What speaks against the total; both amounts in tokens. */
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
