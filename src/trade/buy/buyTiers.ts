// Finds the tier of a price list that an amount belongs to. The tier has the rate, and the code that an order is
// created with.
import { bn, ceil, floor, type DecimalInput } from "@/base/amounts/decimal";
import type { BuyRateTier } from "./purchaseOptions";

export type BuyQuote = {
  payAmount: string;
  receiveAmount: string;
  /** The tier whose rate was applied. */
  rateTier: BuyRateTier;
  /** The code of the tier for the amount paid, which may be a different tier. */
  currencyCode?: string;
};

export type BuyRangeError = { code: "belowMin" | "aboveMax"; amount: string; symbol: string };

export const isPositive = (amount: DecimalInput): boolean => {
  const value = bn(amount);
  return value.isFinite() && value.gt(0);
};

type Band = { tier: BuyRateTier; min: string; max: string };

const validBands = (bands: readonly Band[]) =>
  bands.filter(({ min, max }) => bn(min).isFinite() && bn(max).isFinite());

const bandsReceived = (tiers: readonly BuyRateTier[]): Band[] =>
  tiers.map((tier) => ({ tier, min: tier.minPayAmount, max: tier.maxPayAmount }));

const bandsPaid = (tiers: readonly BuyRateTier[], currencyId: string): Band[] =>
  tiers.flatMap((tier) => {
    const range = tier.cryptoPayAmountRanges.find(
      ({ paymentCurrencyId }) => paymentCurrencyId === currencyId,
    );
    return range ? [{ tier, min: range.minAmount, max: range.maxAmount }] : [];
  });

const lowest = (bands: readonly Band[]): Band | undefined =>
  bands.reduce<Band | undefined>(
    (found, band) => (found && bn(found.min).lte(bn(band.min)) ? found : band),
    undefined,
  );
const highest = (bands: readonly Band[]): Band | undefined =>
  bands.reduce<Band | undefined>(
    (found, band) => (found && bn(found.max).gte(bn(band.max)) ? found : band),
    undefined,
  );

/** An amount below all bands gets the lowest tier. One above them all, or between two, gets the highest. */
function matchBand(amount: DecimalInput, all: readonly Band[]): BuyRateTier | undefined {
  if (!isPositive(amount)) return undefined;
  const bands = validBands(all);
  const first = lowest(bands);
  if (!first) return undefined;
  if (bn(amount).lt(bn(first.min))) return first.tier;
  const holding = bands.find(({ min, max }) => bn(amount).gte(bn(min)) && bn(amount).lte(bn(max)));
  return (holding ?? highest(bands))?.tier;
}

export const sortBuyTiers = (tiers: readonly BuyRateTier[]): BuyRateTier[] =>
  [...tiers].sort((a, b) => bn(a.minPayAmount).comparedTo(bn(b.minPayAmount)) ?? 0);

export const matchBuyTierByTarget = (
  target: DecimalInput,
  tiers: readonly BuyRateTier[],
): BuyRateTier | undefined => matchBand(target, bandsReceived(sortBuyTiers(tiers)));

export const matchBuyTierByPayAmount = (
  payAmount: DecimalInput,
  tiers: readonly BuyRateTier[],
  currencyId: string,
): BuyRateTier | undefined => matchBand(payAmount, bandsPaid(tiers, currencyId));

type Currencies = {
  tiers: readonly BuyRateTier[];
  paymentCurrencyId: string;
  /** Used if no tier has a range for the currency itself. */
  fallbackPaymentCurrencyId?: string;
};

const tierOfPayment = (
  payAmount: string,
  { tiers, paymentCurrencyId, fallbackPaymentCurrencyId: fallback }: Currencies,
) =>
  matchBuyTierByPayAmount(payAmount, tiers, paymentCurrencyId) ??
  (fallback ? matchBuyTierByPayAmount(payAmount, tiers, fallback) : undefined);

/** What this much of the asset costs. */
export function getBuyQuoteFromTarget({
  targetAmount,
  inputDecimals,
  ...currencies
}: Currencies & { targetAmount: string; inputDecimals: number }): BuyQuote | undefined {
  const rateTier = matchBuyTierByTarget(targetAmount, currencies.tiers);
  if (!rateTier || !isPositive(rateTier.amountToOneUnit)) return undefined;
  const exact = bn(targetAmount).div(bn(rateTier.amountToOneUnit));
  const payAmount = bn(ceil(exact, inputDecimals)).toFixed();
  const currencyCode = tierOfPayment(payAmount, currencies)?.code;
  return { payAmount, receiveAmount: targetAmount, rateTier, currencyCode };
}

/** How much of the asset this payment buys, rounded down to whole coins. */
export function getBuyQuoteFromPay({
  payAmount,
  ...currencies
}: Currencies & { payAmount: string }): BuyQuote | undefined {
  const rateTier = tierOfPayment(payAmount, currencies);
  if (!rateTier || !isPositive(rateTier.amountToOneUnit)) return undefined;
  const receiveAmount = floor(bn(payAmount).times(bn(rateTier.amountToOneUnit)), 0);
  return { payAmount, receiveAmount, rateTier, currencyCode: rateTier.code };
}

/** The smallest amount that can be bought, as the service wrote it. */
export const getBuyMinReceiveAmount = (tiers: readonly BuyRateTier[]): string | undefined =>
  lowest(bandsReceived(tiers).filter(({ min }) => bn(min).isFinite()))?.min;

export const getBuyMaxReceiveAmount = (tiers: readonly BuyRateTier[]): string | undefined =>
  highest(bandsReceived(tiers).filter(({ max }) => bn(max).isFinite()))?.max;

function rangeError(
  amount: DecimalInput,
  bands: readonly Band[],
  symbol: string,
): BuyRangeError | undefined {
  const [first, last] = [lowest(bands), highest(bands)];
  if (!isPositive(amount) || !first || !last) return undefined;
  const [min, max] = [bn(first.min), bn(last.max)];
  if (min.gt(bn(amount))) return { code: "belowMin", amount: min.toFixed(), symbol };
  return max.lt(bn(amount)) ? { code: "aboveMax", amount: max.toFixed(), symbol } : undefined;
}

export const getBuyTargetRangeError = (
  amount: DecimalInput,
  tiers: readonly BuyRateTier[],
  symbol: string,
): BuyRangeError | undefined => rangeError(amount, validBands(bandsReceived(tiers)), symbol);

/** Ignores ranges that start at 0 or have their limits reversed. */
export const getBuyPayRangeError = (
  amount: DecimalInput,
  tiers: readonly BuyRateTier[],
  currencyId: string,
  symbol: string,
): BuyRangeError | undefined => {
  const bands = validBands(bandsPaid(tiers, currencyId)).filter(
    ({ min, max }) => isPositive(min) && bn(max).gte(bn(min)),
  );
  return rangeError(amount, bands, symbol);
};
