import { bn } from "@/base/amounts/decimal";
import { formatKelv, formatOverviewBalance, toCoins, toSubUnits } from "@/base/amounts/kelv";

const SHORT_FROM_DOLLARS = 10_000_000;

/** The value of an amount of KELV sub-units in dollars. Amounts of ten million and up are shortened, as in "12 m". */
export function kelvFiat(price: string | undefined, amount: string | undefined) {
  if (!bn(price).gt(0)) return undefined;
  const dollars = bn(toCoins(amount)).times(bn(price));
  return dollars.lt(SHORT_FROM_DOLLARS)
    ? formatKelv(toSubUnits(dollars))
    : formatOverviewBalance(dollars).toLowerCase();
}

/** Has four decimals, since one KELV costs only cents. */
export const unitPriceText = (price: string | undefined): string | undefined =>
  bn(price).gt(0) ? `$${bn(price).toFixed(4)}` : undefined;
