// Large sells take longer, and the wallet tells the user so.
import { BigNumber } from "bignumber.js";
import { bn } from "@/base/amounts/decimal";
import { isSwapStageSettled, type SwapOrder } from "../relay/order";

type Threshold = string | number | undefined;

/** In sub-units. Null if there's no threshold. */
export function largeOrderThresholdRaw(threshold: Threshold, decimals: number): bigint | null {
  // An empty threshold or 0 is treated like a missing one.
  const limit = bn(threshold || undefined);
  // With 2 decimals, 1000.5 becomes 100050, and fractions of a sub-unit are dropped. BigInt can't
  // read exponents, so toFixed writes large numbers out in plain digits.
  return limit.isFinite() && limit.gt(0)
    ? BigInt(limit.shiftedBy(decimals).integerValue(BigNumber.ROUND_DOWN).toFixed())
    : null;
}

export function isLargeNvtAmount(
  amount: bigint | undefined,
  threshold: Threshold,
  decimals: number,
): boolean {
  const limit = largeOrderThresholdRaw(threshold, decimals);
  // Reaching the threshold is enough: with a threshold of 10 and 2 decimals, 1000 is large and 999
  // isn't.
  return amount !== undefined && limit !== null && amount >= limit;
}

/**
 * The digit test must stay before BigInt, which would throw on text such as "1.5".
 */
export const isLargeSell = (
  { direction, status, amount_in: amount }: SwapOrder,
  threshold: Threshold,
  decimals: number | undefined,
): boolean =>
  direction === "sell_nvt" &&
  !isSwapStageSettled(status) &&
  status !== "send_failed" &&
  decimals !== undefined &&
  /^\d+$/.test(amount ?? "") &&
  isLargeNvtAmount(BigInt(amount!), threshold, decimals);
