import { bn } from "@/base/amounts/decimal";
import { formatKelv, formatOverviewBalance, toCoins, toSubUnits } from "@/base/amounts/kelv";

const SHORT_FROM_DOLLARS = 10_000_000;

/** What an amount in KELV sub-units is worth in dollars; from ten millions on as in "12 m". */
export function kelvFiat(price: string | undefined, amount: string | undefined) {
  if (!bn(price).gt(0)) return undefined;
  const dollars = bn(toCoins(amount)).times(bn(price));
  return dollars.lt(SHORT_FROM_DOLLARS)
    ? formatKelv(toSubUnits(dollars))
    : formatOverviewBalance(dollars).toLowerCase();
}

/** With four digits: one KELV costs cents. */
export const unitPriceText = (price: string | undefined): string | undefined =>
  bn(price).gt(0) ? `$${bn(price).toFixed(4)}` : undefined;
