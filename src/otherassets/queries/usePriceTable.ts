import { useMemo } from "react";
import { SUPPORTED_OTHER_ASSETS_ASSETS_OPTIONS } from "@/base/config/otherAssets";
import { type PriceTable, validPrice } from "../assets/homeAssets";
import { useOtherAssetsPrices } from "./useOtherAssetsPrices";

/** Prices by asset ID. The stablecoin that all other assets are priced in counts as one dollar. */
export function usePriceTable(enabled: boolean): PriceTable {
  const prices = useOtherAssetsPrices(enabled);
  return useMemo(
    () =>
      Object.fromEntries(
        SUPPORTED_OTHER_ASSETS_ASSETS_OPTIONS.map(({ id, ticker }) => [
          id,
          ticker === "" ? 1 : (validPrice(prices[ticker]) ?? 0),
        ]),
      ),
    [prices],
  );
}
