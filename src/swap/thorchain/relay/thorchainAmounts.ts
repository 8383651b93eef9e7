// The amounts and fees of a Thorchain order. Thorchain itself counts every coin in units of 10^-8.
import { BigNumber } from "bignumber.js";
import { bn, type Decimal, pow10 } from "@/base/amounts/decimal";
import { amountFormatted } from "@/base/amounts/formatNumber";
import type { ThorchainFeeLine } from "./thorchainOrder";

export const THORCHAIN_BASE_DECIMALS = 8;
export const THORCHAIN_STABLE_DECIMALS = 6;

/** `raw` is in base units. Returns an empty string if there's no amount. */
export function formatThorchainRaw(raw: string | undefined, decimals: number): string {
  if (!raw || decimals < 0) return "";
  const text = amountFormatted(bn(raw).shiftedBy(-decimals), decimals, "floor");
  return text.includes(".") ? text.replace(/\.?0+$/, "") : text;
}

export function formatThorchainRawWithSymbol(
  raw: string | undefined,
  decimals: number,
  symbol: string,
): string {
  const text = formatThorchainRaw(raw, decimals);
  return text && `${text} ${symbol}`;
}

const rounded = (value: Decimal): Decimal =>
  value.decimalPlaces(0, BigNumber.ROUND_HALF_UP) as Decimal;

const fromBase = (amount: Decimal, decimals: number): Decimal =>
  rounded(amount.times(pow10(decimals)).div(pow10(THORCHAIN_BASE_DECIMALS)) as Decimal);

export const thorchainNativeFrom1e8 = (amount1e8: string, decimals: number): string =>
  fromBase(bn(amount1e8), decimals).toFixed();

type Amount = string | undefined;

/** Undefined unless the amount is above zero. */
function parsePositive(amount: Amount): Decimal | undefined {
  const value = bn(amount?.trim());
  return value.isFinite() && value.gt(0) ? rounded(value) : undefined;
}

/**
 * The relay sends some amounts in the coin's base units and others in Thorchain's. This picks the interpretation that's
 * closer to `nativeReference`.
 */
export function thorchainCoinNativeAmount(
  amount: Amount,
  nativeReference: Amount,
  decimals: number | undefined,
): string | undefined {
  const [parsed, reference] = [parsePositive(amount), parsePositive(nativeReference)];
  if (!parsed) return reference?.toFixed();
  if (decimals === undefined || decimals === THORCHAIN_BASE_DECIMALS || !reference) {
    return parsed.toFixed();
  }
  const converted = fromBase(parsed, decimals);
  const distance = (value: Decimal) => value.minus(reference).abs();
  return (distance(converted).lt(distance(parsed)) ? converted : parsed).toFixed();
}

/** `attempt1e8` is an attempt's payout or refund in Thorchain's units. It takes precedence over `amount`. */
export function thorchainAttemptCoinNative(
  attempt1e8: Amount,
  amount: Amount,
  nativeReference: Amount,
  decimals: number | undefined,
): string | undefined {
  const counted = parsePositive(attempt1e8);
  return counted && decimals !== undefined
    ? fromBase(counted, decimals).toFixed()
    : thorchainCoinNativeAmount(amount, nativeReference, decimals);
}

const plain = (text: Amount) => text?.trim().toLowerCase() ?? "";
const isToviName = (asset: Amount) => ["tovi", "dolv"].includes(plain(asset));

/** Whether the relay's `asset` is the dollar token. */
export const matchesThorchainToviAsset = (asset: Amount, identifier: string): boolean =>
  plain(asset) !== "" &&
  plain(identifier) !== "" &&
  (plain(asset) === plain(identifier) || isToviName(asset));

type ThorchainFee = { amount: string; symbol: string };

/** `tokenIdentifier` and `symbol` are those of the dollar token. */
export function thorchainNvtFee(
  kind: string,
  feeLines: readonly ThorchainFeeLine[] | undefined,
  tokenDecimals: number,
  tokenIdentifier = "",
  symbol = "TOVI",
): ThorchainFee | undefined {
  const line = feeLines?.find((one) => one.kind === "nvt");
  if (!line) return undefined;
  const { asset, amount = "0" } = line;
  const isInToken = isToviName(asset) || matchesThorchainToviAsset(asset, tokenIdentifier);
  return isInToken || kind !== "tovi_buy"
    ? { amount: formatThorchainRaw(amount, tokenDecimals), symbol }
    : { amount: formatThorchainRaw(amount, THORCHAIN_STABLE_DECIMALS), symbol: "USDC" };
}

/** The sum of the fees taken in the dollar token. If there are none, the fee of the token leg. */
export function thorchainTransactionFee(
  kind: string,
  feeLines: readonly ThorchainFeeLine[] | undefined,
  tokenDecimals: number,
  tokenIdentifier = "",
  symbol = "TOVI",
): ThorchainFee | undefined {
  const inToken = feeLines?.filter(
    ({ asset }) => isToviName(asset) || matchesThorchainToviAsset(asset, tokenIdentifier),
  );
  if (!inToken?.length) {
    return thorchainNvtFee(kind, feeLines, tokenDecimals, tokenIdentifier, symbol);
  }
  const sum = inToken.reduce((total, { amount }) => bn(total.plus(bn(amount))), bn(0));
  return { amount: formatThorchainRaw(sum.toFixed(0), tokenDecimals), symbol };
}
