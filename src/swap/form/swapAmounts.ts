// Calculates what a swap costs and what the user receives. The relay swaps one to one, and deducts its fee from what
// the user pays.
import { BigNumber } from "bignumber.js";
import { bn, floor, pow10, type Decimal } from "@/base/amounts/decimal";
import { amountFormatted } from "@/base/amounts/formatNumber";
import { isUnsignedAmount } from "@/base/amounts/unsignedAmount";
import { fromBaseUnits } from "@/otherassets/assets/units";
import type { SwapDirection } from "../relay/order";
import type { SwapConfig } from "../relay/terms";
import { TRADE_AMOUNT_DECIMALS } from "../tradeTerms";
import {
  payableRaw,
  rescaleTradeLimitRaw,
  truncateTradeFee,
  truncateTradeMaxAmountRaw,
  type TypedAmount,
} from "./amountInput";

type Config = SwapConfig | undefined;
/** A percentage, or a flat fee in tokens (not base units). */
type FeeValue = string | number | undefined;

export function resolveSwapFee(
  config: Config,
  direction: SwapDirection,
  identifier: string,
  chain: string,
): { flatFee: FeeValue; feeType: string } {
  if (!config) return { flatFee: undefined, feeType: "flat" };
  const own = direction === "sell_nvt" ? config.sell_fees?.[identifier] : config.buy_fees?.[chain];
  if (own?.fee !== undefined) return { flatFee: own.fee, feeType: own.fee_type ?? "flat" };
  const levels = [config.nvts?.[identifier]?.[chain], config.chains?.[chain], config];
  return {
    flatFee: levels.map((level) => level?.flat_fee).find((fee) => fee !== undefined),
    feeType: levels.map((level) => level?.fee_type).find((type) => type !== undefined) ?? "flat",
  };
}

/**
 * The fee that the forms show and calculate with. Undefined if there's none, or if it's a flat fee and the decimals of
 * what the user pays aren't known yet.
 */
export function shownSwapFee(
  { flatFee, feeType }: ReturnType<typeof resolveSwapFee>,
  payDecimals: number | undefined,
): string | undefined {
  if (!flatFee) return undefined;
  if (feeType === "percent") {
    return bn(flatFee).isFinite() ? bn(flatFee).toFixed() : String(flatFee);
  }
  return payDecimals === undefined ? undefined : truncateTradeFee(String(flatFee), payDecimals);
}

function wholeNumber(value: FeeValue): bigint | undefined {
  const text = typeof value === "number" && Number.isSafeInteger(value) ? String(value) : value;
  return isUnsignedAmount(text) ? BigInt(text) : undefined;
}

export type SwapLimits = { minAmountRaw: bigint | undefined; maxAmountRaw: bigint | undefined };

/** In base units of what the user pays. Both limits are undefined until the decimals are known. */
export function resolveSwapLimitsRaw(
  config: Config,
  direction: SwapDirection,
  identifier: string,
  chain: string,
  payDecimals: number | undefined,
): SwapLimits {
  if (payDecimals === undefined) return { minAmountRaw: undefined, maxAmountRaw: undefined };
  const own =
    direction === "sell_nvt" ? config?.sell_limits?.[identifier] : config?.buy_limits?.[chain];
  const hasOwn = own?.min !== undefined && own.max !== undefined;
  const [min, max, decimals] = hasOwn
    ? [own.min, own.max, payDecimals]
    : [config?.min_amount, config?.max_amount, TRADE_AMOUNT_DECIMALS];
  const scaled = (value: FeeValue, mode: "ceil" | "floor") => {
    const raw = wholeNumber(value);
    return raw === undefined ? undefined : rescaleTradeLimitRaw(raw, decimals, payDecimals, mode);
  };
  return { minAmountRaw: scaled(min, "ceil"), maxAmountRaw: scaled(max, "floor") };
}

export function brokenLimit(
  amount: bigint,
  { minAmountRaw, maxAmountRaw }: SwapLimits,
): "belowMin" | "aboveMax" | undefined {
  if (minAmountRaw !== undefined && amount < minAmountRaw) return "belowMin";
  return maxAmountRaw !== undefined && amount > maxAmountRaw ? "aboveMax" : undefined;
}

/** What "Max" fills in, as the user would type it. */
export function maxSwapAmount(
  balance: bigint | undefined,
  maxAmountRaw: bigint | undefined,
  payDecimals: number,
  payInputDecimals: number,
): string {
  if (balance === undefined || balance <= 0n) return "0";
  const most = maxAmountRaw !== undefined && maxAmountRaw < balance ? maxAmountRaw : balance;
  return fromBaseUnits(truncateTradeMaxAmountRaw(most, payDecimals, payInputDecimals), payDecimals);
}

const isPositive = (value: Decimal) => value.isFinite() && value.gt(0);

/** Undefined if there's no fee, or if it rounds down to zero. */
export function getSwapPercentFeeAbsolute(
  amount: string,
  percent: string | undefined,
  payDecimals: number,
): string | undefined {
  if (!percent || !isPositive(bn(amount)) || !isPositive(bn(percent))) return undefined;
  const fee = bn(floor(bn(amount).times(percent).div(100), Math.max(0, payDecimals)));
  return fee.isZero() ? undefined : fee.toFixed();
}

type Fee = { feeType: string; feeValue: string | undefined; payDecimals: number };

/** Empty if there's no amount, or if a flat fee isn't known. */
export function getSwapReceiveFromPay({
  payAmount,
  feeType,
  feeValue,
  payDecimals,
  receiveDecimals,
}: Fee & { payAmount: string; receiveDecimals: number }): string {
  const pay = bn(payAmount);
  const isPercent = feeType === "percent";
  if (!isPositive(pay) || (!isPercent && feeValue === undefined)) return "";
  const fee = isPercent ? getSwapPercentFeeAbsolute(payAmount, feeValue, payDecimals) : feeValue;
  const net = pay.minus(bn(fee));
  return isPositive(net) ? floor(net, Math.max(0, receiveDecimals)) : "0";
}

const MAX_CORRECTIONS = 4;

/** The smallest amount that leaves at least `wanted` after the percentage is deducted. Both are in base units. */
function amountBeforeFee(wanted: Decimal, percent: Decimal): Decimal {
  const net = (pay: Decimal) =>
    pay.minus(pay.times(percent).div(100).integerValue(BigNumber.ROUND_FLOOR));
  let pay = wanted.div(bn(100).minus(percent).div(100)).integerValue(BigNumber.ROUND_CEIL);
  for (let i = 0; i < MAX_CORRECTIONS && net(pay).lt(wanted); i += 1) pay = pay.plus(1);
  for (let i = 0; i < MAX_CORRECTIONS && pay.gt(1) && net(pay.minus(1)).gte(wanted); i += 1) {
    pay = pay.minus(1);
  }
  return pay;
}

/** The smallest amount that the user can type to receive at least `receiveAmount`. */
export function getSwapPayFromReceive({
  receiveAmount,
  feeType,
  feeValue,
  payDecimals,
  payInputDecimals,
}: Fee & { receiveAmount: string; payInputDecimals: number }): string | undefined {
  const decimals = Math.max(0, payDecimals);
  const inputDecimals = Math.max(0, payInputDecimals);
  const wanted = bn(receiveAmount).shiftedBy(decimals).integerValue(BigNumber.ROUND_FLOOR);
  if (!isPositive(wanted)) return undefined;
  const isPercent = feeType === "percent";
  const fee = bn(feeValue);
  const isValid = isPercent ? fee.lt(100) : feeValue !== undefined;
  if (!isValid || !fee.isFinite() || fee.lt(0)) return undefined;
  const pay = isPercent
    ? amountBeforeFee(wanted, fee)
    : wanted.plus(fee.shiftedBy(decimals).integerValue(BigNumber.ROUND_FLOOR));
  const step = pow10(Math.max(0, decimals - inputDecimals));
  const rounded = pay.div(step).integerValue(BigNumber.ROUND_CEIL).times(step);
  return bn(rounded.shiftedBy(-decimals).toFixed(inputDecimals)).toFixed();
}

/** Properties are undefined until they're known. */
type SwapTerms = {
  feeType: string;
  feeValue: string | undefined;
  payDecimals: number | undefined;
  receiveDecimals: number | undefined;
  payInputDecimals: number;
};

function payAmountFor(typed: TypedAmount, terms: SwapTerms): string {
  if (typed.source === "pay") return typed.value;
  const { payDecimals } = terms;
  if (payDecimals === undefined) return "";
  const fee = { ...terms, payDecimals };
  return getSwapPayFromReceive({ ...fee, receiveAmount: typed.value }) ?? "";
}

/** Both amounts, no matter which one the user typed. */
export function quoteSwap(typed: TypedAmount, terms: SwapTerms) {
  const { feeType, feeValue, payDecimals, receiveDecimals } = terms;
  const amount = payAmountFor(typed, terms);
  const isKnown = payDecimals !== undefined && receiveDecimals !== undefined;
  const estimatedReceiveValue = isKnown
    ? getSwapReceiveFromPay({ ...terms, payAmount: amount, payDecimals, receiveDecimals })
    : "";
  const estimatedReceive =
    estimatedReceiveValue && amountFormatted(estimatedReceiveValue, receiveDecimals, "floor");
  return {
    amount,
    /** In base units. */
    amountRaw: payableRaw(amount, payDecimals),
    estimatedReceiveValue,
    estimatedReceive,
    receiveAmount: typed.source === "receive" ? typed.value : estimatedReceive,
    percentFeeAbsolute:
      feeType === "percent" && payDecimals !== undefined
        ? getSwapPercentFeeAbsolute(amount, feeValue, payDecimals)
        : undefined,
  };
}
