// Balances and transfers worth less than a cent, which users can hide. Without a price, nothing counts as small.
import { bn, type DecimalInput } from "@/base/amounts/decimal";
import type { OtherAssetsHistoryRow } from "../chains/historyRow";
import { FALLBACK_DECIMALS, fromBaseUnits } from "./units";

/** In dollars. */
export const SMALL_ASSET_USD_THRESHOLD = "0.01";
export const SMALL_TRANSFER_USD_THRESHOLD = "0.01";

const isWorthLess = (amount: DecimalInput, price: number | undefined, threshold: string) =>
  price !== undefined &&
  Number.isFinite(price) &&
  price > 0 &&
  bn(amount).abs().times(price).lt(threshold);

/** `balance` is in base units, `price` in dollars for one whole coin. */
export function isSmallBalanceAsset(
  balance: string | undefined,
  decimals = FALLBACK_DECIMALS,
  price?: number,
): boolean {
  const amount = bn(balance);
  if (!amount.isFinite() || !Number.isFinite(decimals) || decimals < 0) return false;
  return isWorthLess(amount.shiftedBy(-decimals), price, SMALL_ASSET_USD_THRESHOLD);
}

export const isSmallValueTransfer = (
  { value, decimal }: Pick<OtherAssetsHistoryRow, "value" | "decimal">,
  price: number | undefined,
): boolean =>
  decimal >= 0 && isWorthLess(fromBaseUnits(value, decimal), price, SMALL_TRANSFER_USD_THRESHOLD);
