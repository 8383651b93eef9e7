// What the asset picker shows for each asset, and in which order.
import { bn } from "@/base/amounts/decimal";
import { formatAssetListBalanceDisplay, formatBalanceDisplay } from "@/base/amounts/formatNumber";
import type { OtherAssetsAsset, OtherAssetsNetwork } from "@/base/config/otherAssets";
import type { OtherAssetsAssetBalance } from "@/user/otherAssets/otherAssetsAccount";
import { getOtherAssetsDisplayDecimals } from "../../assets/assetsOfNetwork";
import { FALLBACK_DECIMALS, fromBaseUnits } from "../../assets/units";

export type OtherAssetPickerRow = {
  option: OtherAssetsAsset;
  amountText: string;
  /** In dollars, like the next two. */
  priceText: string;
  usdText: string;
  usdValue: string;
  hasBalance: boolean;
};

/** Dollars per coin, by ticker, such as "BTCUSDT". */
type Prices = Partial<Record<string, number>>;

/** An asset without a ticker always counts as one dollar. */
export function rateForAsset(ticker: string | undefined, prices: Prices): number {
  if (!ticker) return 1;
  const rate = Number(prices[ticker]);
  return Number.isFinite(rate) && rate > 0 ? rate : 0;
}

export const isRateReady = (ticker: string | undefined, prices: Prices): boolean =>
  rateForAsset(ticker, prices) > 0;

export const hasRawBalance = (balance = "0"): boolean =>
  /^\s*\d+\s*$/.test(balance) && BigInt(balance) > 0n;

export function usdValueForAsset(
  balance: string | undefined,
  decimals: number | undefined,
  rate: number,
): string {
  const value = bn(balance)
    .shiftedBy(-(decimals ?? FALLBACK_DECIMALS))
    .times(rate);
  return value.isFinite() ? value.toFixed() : "0";
}

/** By asset ID. */
type Held = Partial<Record<string, OtherAssetsAssetBalance>>;

export function buildOtherAssetPickerRows(
  assets: readonly OtherAssetsAsset[],
  held: Held,
  prices: Prices,
  firstNetwork?: OtherAssetsNetwork,
): OtherAssetPickerRow[] {
  const rows = assets.map((option): OtherAssetPickerRow => {
    const { balance = "0", decimals = option.decimals } = held[option.id] ?? {};
    const rate = rateForAsset(option.ticker, prices);
    const usdValue = usdValueForAsset(balance, decimals, rate);
    const digits = getOtherAssetsDisplayDecimals(option.network);
    return {
      option,
      amountText: formatAssetListBalanceDisplay(fromBaseUnits(balance, decimals), digits),
      priceText: `$${formatBalanceDisplay(rate)}`,
      usdText: `≈ $${formatBalanceDisplay(bn(usdValue).decimalPlaces(3, 1).toFixed())}`,
      usdValue,
      hasBalance: hasRawBalance(balance),
    };
  });
  // Don't sort by value until the prices of all held assets are known, or the list would jump as they arrive.
  const owned = rows.filter(({ hasBalance }) => hasBalance);
  const isSorted =
    owned.length > 0 && owned.every(({ option }) => isRateReady(option.ticker, prices));
  if (isSorted) rows.sort((a, b) => bn(b.usdValue).comparedTo(bn(a.usdValue)) ?? 0);
  const priorityOf = ({ option }: OtherAssetPickerRow) => Number(option.network === firstNetwork);
  return rows.sort((a, b) => priorityOf(b) - priorityOf(a));
}
