// How the homes of the other assets list them: in which order, and with which dollars.
import { bn, type DecimalInput } from "@/base/amounts/decimal";
import { formatBalanceDisplay } from "@/base/amounts/formatNumber";
import { formatOverviewBalance } from "@/base/amounts/kelv";
import type { OtherAssetsAsset, OtherAssetsAssetId } from "@/base/config/otherAssets";
import type { OtherAssetsAccount } from "@/user/otherAssets/otherAssetsAccount";

/** Dollars for one whole coin, by asset id; 0 where nobody knows. */
export type PriceTable = Partial<Record<OtherAssetsAssetId, number>>;

/** Among assets of the same worth. */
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

/** A price of nothing is no price. */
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

/** The most valuable first, as far as balances and prices are given. */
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

/** Worth a dollar: the price says nothing. */
export const isOtherAssetStableSymbol = (symbol: string): boolean =>
  ["USDT", "USDC"].includes(symbol.trim().toUpperCase());

type Holding = {
  symbol: string;
  /** What is held, in dollars; missing without a price. */
  usd?: DecimalInput;
  /** Dollars for one whole coin. */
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
