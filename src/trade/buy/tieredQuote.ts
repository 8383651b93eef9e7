// Calculates either amount of a purchase from the other one, for the buy screen and its summary.
import { useMemo } from "react";
import { bn, ceil, floor } from "@/base/amounts/decimal";
import { formatNumber } from "@/base/amounts/formatNumber";
import {
  isPositive,
  matchBuyTierByPayAmount,
  matchBuyTierByTarget,
  sortBuyTiers,
} from "./buyTiers";
import type { BuyAsset, BuyOption, BuyRateTier, PaymentCurrency } from "./purchaseOptions";

/** Applies to the amount to pay in a quote, and to the amount received on the screens of existing orders. */
export const MAX_DECIMALS = 3;
const RATE_DECIMALS = 6;

/** Whether prices are in dollars or in ETH. */
export type PayCategory = "USD" | "ETH";

export const payCategoryOf = (currency: { symbol: string } | undefined): PayCategory =>
  currency?.symbol === "ETH" ? "ETH" : "USD";

/** An asset's price list in dollars or in ETH. */
export function buyOptionFor(
  asset: BuyAsset | undefined,
  payCategory: PayCategory,
  currencies: readonly PaymentCurrency[],
): BuyOption | undefined {
  if (currencies.length === 0) return undefined;
  const takesEth = ({ paymentCurrencyIds }: BuyOption) =>
    currencies.some(({ symbol, id }) => symbol === "ETH" && paymentCurrencyIds.includes(id));
  return asset?.buyOptions.find((option) => takesEth(option) === (payCategory === "ETH"));
}

type TieredQuoteParams = {
  asset: BuyAsset | undefined;
  payCategory: PayCategory;
  paymentCurrencies: readonly PaymentCurrency[];
  /** The typed amount. */
  value: string;
  /** Which of the two amounts was typed. */
  source: "pay" | "receive";
  /** The currency's name in the text of the rate. */
  payUnit?: string;
};

type TieredQuote = {
  quote?: {
    payAmount: string;
    receiveAmount: string;
    matchedTier?: BuyRateTier;
    rateText: string;
  };
  /** Whether the asset has prices in this category. */
  supported: boolean;
  minReceiveAmount: string;
};

/** KELV is sold in whole coins. */
const receivedAmount = (amount: string, { id, decimals }: BuyAsset): string =>
  bn(floor(amount, id === "KELV" ? 0 : decimals)).toFixed();

/** Such as "1 USDT ≈ 3.5 KELV". */
export const buyRateText = (
  { amountToOneUnit }: BuyRateTier,
  unit: string,
  symbol: string,
): string =>
  `1 ${unit} ≈ ${formatNumber(bn(amountToOneUnit).decimalPlaces(RATE_DECIMALS))} ${symbol}`;

export function tieredQuote(params: TieredQuoteParams): TieredQuote {
  const { asset, payCategory, paymentCurrencies, value, source } = params;
  const option = buyOptionFor(asset, payCategory, paymentCurrencies);
  if (!asset || !option) return { supported: false, minReceiveAmount: "0" };
  const tiers = sortBuyTiers(option.tiers);
  const unit = params.payUnit || (payCategory === "ETH" ? "ETH" : "USDT");
  const rateTextOf = (tier: BuyRateTier) => buyRateText(tier, unit, asset.symbol);
  const isPaying = source === "pay";

  const quote = (): TieredQuote["quote"] => {
    const [first] = tiers;
    if (!isPositive(value)) {
      const sides = { payAmount: isPaying ? value : "", receiveAmount: isPaying ? "" : value };
      return { ...sides, rateText: first ? rateTextOf(first) : "" };
    }
    const tier = isPaying
      ? matchBuyTierByPayAmount(value, tiers, option.paymentCurrencyIds[0] ?? "")
      : matchBuyTierByTarget(value, tiers);
    if (!tier || !isPositive(tier.amountToOneUnit)) {
      return { payAmount: "", receiveAmount: "", rateText: "" };
    }
    const rate = bn(tier.amountToOneUnit);
    const sides = isPaying
      ? { payAmount: value, receiveAmount: receivedAmount(bn(value).times(rate).toFixed(), asset) }
      : { payAmount: ceil(bn(value).div(rate), MAX_DECIMALS), receiveAmount: value };
    return { ...sides, matchedTier: tier, rateText: rateTextOf(tier) };
  };
  return { quote: quote(), supported: true, minReceiveAmount: tiers[0]?.minPayAmount ?? "0" };
}

export function useTieredQuote(params: TieredQuoteParams): TieredQuote {
  const { asset, payCategory, paymentCurrencies, value, source, payUnit } = params;
  return useMemo(
    () => tieredQuote({ asset, payCategory, paymentCurrencies, value, source, payUnit }),
    [asset, payCategory, paymentCurrencies, value, source, payUnit],
  );
}
