import { decimalsFromUnitScale } from "@/chain/tokens/tokenAmount";
import type { NvtItem } from "@/chain/tokens/tokenClient";
import { TRADE_BUY_ASSET_IDS } from "@/swap/tradeTerms";
import type { BuyAsset } from "./buy/purchaseOptions";

/** The dollar token, which can be swapped in both directions. */
export type SwapTradeAsset = {
  kind: "swap";
  /** The token's identifier. */
  id: string;
  symbol: string;
  decimals: number;
  supportedDirections: readonly string[];
};

/** An asset that the buy service sells. */
export type BuyTradeAsset = { kind: "buy"; id: string; symbol: string; asset: BuyAsset };

export type TradeAsset = SwapTradeAsset | BuyTradeAsset;

/** `token`: the dollar token, if the account can hold tokens. */
export function tradeAssets(
  token: { id: string; item: NvtItem | null | undefined } | undefined,
  onSale: readonly BuyAsset[] | undefined,
): TradeAsset[] {
  const decimals = decimalsFromUnitScale(token?.item?.unitScale);
  const swapped: SwapTradeAsset[] =
    token?.id && token.item && decimals !== undefined
      ? [
          {
            kind: "swap",
            id: token.id,
            symbol: token.item.symbol ?? "TOVI",
            decimals,
            supportedDirections: ["buy_nvt", "sell_nvt"],
          },
        ]
      : [];
  const bought = (onSale ?? [])
    .filter(({ id }) => TRADE_BUY_ASSET_IDS.has(id))
    .map((asset): BuyTradeAsset => ({ kind: "buy", id: asset.id, symbol: asset.symbol, asset }));
  return [...swapped, ...bought];
}
