// Amounts as typed, and in base units.
import { bn } from "@/base/amounts/decimal";
import { fromBaseUnits } from "@/otherassets/assets/units";

/** 0 for a text that is no amount; digits beyond the token's own are cut off. */
export function toUnits(typed: string, decimals = 18): bigint {
  const amount = bn(typed);
  return amount.isFinite() && amount.gt(0)
    ? BigInt(amount.shiftedBy(decimals).integerValue(1).toFixed())
    : 0n;
}

/** In whole tokens, without zeros at its end. */
export const fromUnits = (units: bigint): string => fromBaseUnits(units, 18);

/** Of the layer-2 chain's own coin: stays for fees. */
const KEPT_FOR_FEES = "0.01";

/** What "Max" fills in of a balance in whole tokens. */
export function maxAmountOf(balance: string, isNative: boolean | undefined): string {
  const most = bn(balance).minus(isNative ? KEPT_FOR_FEES : 0);
  return most.gt(0) ? most.toFixed() : "0";
}

/** With exactly so many fraction digits, cut off. */
export const formatFixed = (units: bigint | undefined, digits: number, decimals = 18): string =>
  bn(units).shiftedBy(-decimals).toFixed(digits, 1);

/** Like `fixed`, but dashes if the amount isn't known. */
export const known = (units: bigint | undefined, digits: number): string =>
  units === undefined ? "--" : formatFixed(units, digits);

/** With at most so many fraction digits, in the device's own form. */
export const formatLocalNumber = (amount: string, most: number): string =>
  bn(amount).toNumber().toLocaleString(undefined, { maximumFractionDigits: most });

/** For a field whose amount has gone through: by now the next one may stand there. */
export const clearIfUnchanged =
  (sent: string) =>
  (now: string): string =>
    now === sent ? "" : now;
