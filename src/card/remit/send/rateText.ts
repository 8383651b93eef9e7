/*
 * Turns a quote's exchange rate into text, or into undefined if it is missing, not finite or equal
 * to 1, so callers can omit the row.
 */
import { bn } from "@/base/amounts/decimal";
import type { Translate } from "@/i18n/keys";

type Priced = { exchange_rate?: string; payout_currency?: string };

/** "1 USD = 58.25 PHP", or undefined if there's nothing to exchange. */
export function rateText(
  t: Translate,
  { exchange_rate: rate, payout_currency: currency }: Priced,
): string | undefined {
  const isRate = !!rate && bn(rate).isFinite() && !bn(rate).eq(1);
  return isRate ? t("remit:send.rateValue", { rate, currency }) : undefined;
}
