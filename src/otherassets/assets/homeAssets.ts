// The order in which the home screen lists the other assets, and the dollar amounts it shows.
import { bn, type DecimalInput } from "@/base/amounts/decimal";
import { formatBalanceDisplay } from "@/base/amounts/formatNumber";
import { formatOverviewBalance } from "@/base/amounts/kelv";
import type { OtherAssetsAsset, OtherAssetsAssetId } from "@/base/config/otherAssets";
import type { OtherAssetsAccount } from "@/user/otherAssets/otherAssetsAccount";

/** The price of one whole coin in dollars, by asset ID. 0 if unknown. */
export type PriceTable = Partial<Record<OtherAssetsAssetId, number>>;

/** The order of assets that have the same value. */
export const OTHER_ASSETS_HOME_ASSET_ORDER: readonly OtherAssetsAssetId[] = [
  "eth",
  "usdt-erc20",
  "usdc-erc20",
  "bnb",
  "usdt-bep20",
  "usdc-bep20",
  "trx",
  "usdt-trc20",
  "btc",
  "sol",
  "zec",
];

const sortIndexOf = (id: OtherAssetsAssetId): number => {
  const index = OTHER_ASSETS_HOME_ASSET_ORDER.indexOf(id);
  return index < 0 ? OTHER_ASSETS_HOME_ASSET_ORDER.length : index;
};

/** Undefined if the price is unknown, which price tables express as 0. */
export const validPrice = (price: number | undefined): number | undefined =>
  price !== undefined && Number.isFinite(price) && price > 0 ? price : undefined;

export function dollarsIn(
  account: OtherAssetsAccount,
  { id, network, decimals }: OtherAssetsAsset,
  prices: PriceTable,
) {
  const held = account.networks[network]?.assets[id];
  return bn(held?.balance)
    .shiftedBy(-(held?.decimals ?? decimals))
    .times(validPrice(prices[id]) ?? 0);
}

/** Highest value first. Without balances or prices, assets keep the default order. */
export function sortOtherHomeAssets(
  assets: readonly OtherAssetsAsset[],
  account?: OtherAssetsAccount,
  prices?: PriceTable,
): OtherAssetsAsset[] {
  const rows = assets.map((asset) => ({
    asset,
    worth: account && prices ? dollarsIn(account, asset, prices) : bn(0),
  }));
  return rows
    .sort(
      (a, b) =>
        (b.worth.comparedTo(a.worth) ?? 0) || sortIndexOf(a.asset.id) - sortIndexOf(b.asset.id),
    )
    .map(({ asset }) => asset);
}

/** Stablecoins are worth a dollar, so showing their price would be pointless. */
export const isOtherAssetStableSymbol = (symbol: string): boolean =>
  ["USDT", "USDC"].includes(symbol.trim().toUpperCase());

type Holding = {
  symbol: string;
  /** The value of the whole balance in dollars. Undefined without a price. */
  usd?: DecimalInput;
  /** The price of one whole coin in dollars. */
  rate?: number;
  zeroBalance: boolean;
};

export function otherAssetHomeQuotes({ symbol, usd, rate, zeroBalance }: Holding): {
  usdValueText?: string;
  priceText?: string;
} {
  const hasPrice = rate !== undefined && !isOtherAssetStableSymbol(symbol);
  return {
    usdValueText:
      usd !== undefined ? `$${formatOverviewBalance(usd)}` : zeroBalance ? "$0.00" : undefined,
    priceText: hasPrice ? `$${formatBalanceDisplay(rate)}` : undefined,
  };
}
