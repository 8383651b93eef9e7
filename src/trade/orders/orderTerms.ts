// Adds what an order itself doesn't include: the names and decimals of its assets.
import type { SwapOrder } from "@/swap/relay/order";
import type { SwapSupportedAsset, SwapSupportedNvt } from "@/swap/relay/terms";
import { findSupportedAsset } from "@/swap/relay/terms";
import { entryOf, type ByName } from "@/base/collections/entriesByName";
import type { OtherAssetsSwapMetadata } from "@/user/otherAssets/useOtherAssetsStore";
import type { PayOrderDetails } from "../buy/payOrder";
import type { Catalog } from "../buy/purchaseOptions";
import { buyOrderAmounts, resolveBuyAsset, swapOrderAmounts } from "./orderAmounts";

export type OrderTerms = {
  tokens: readonly SwapSupportedNvt[];
  stablecoins: readonly SwapSupportedAsset[];
  /** What this device has saved about swaps. */
  metadata: ByName<OtherAssetsSwapMetadata>;
  catalog: Catalog;
  /** The dollar token. */
  dolv: { identifier: string; symbol: string; decimals: number | undefined };
};

export function swapTermsOf(order: SwapOrder, { tokens, stablecoins, metadata }: OrderTerms) {
  const made = entryOf(metadata, order.swap_id);
  const identifier = order.nvt_identifier || made?.nvtIdentifier || "";
  const listed = tokens.find((token) => token.identifier === identifier);
  /** If it's unknown, amounts are shown in "NVT". */
  const nvtSymbol = listed?.symbol || made?.nvtSymbol || undefined;
  const nvtDecimals = listed?.decimals ? listed.decimals : undefined;
  const stablecoinDecimals = findSupportedAsset(stablecoins, order)?.decimals;
  return {
    identifier: identifier || undefined,
    nvtSymbol,
    nvtDecimals,
    stablecoinDecimals,
    amounts: swapOrderAmounts(order, nvtSymbol ?? "NVT", nvtDecimals, stablecoinDecimals),
  };
}

export function buyTermsOf(order: PayOrderDetails, { catalog }: Pick<OrderTerms, "catalog">) {
  const currency = catalog.paymentCurrencies.find(
    ({ id }) => id === order.paymentIntentCryptoCurrencyId,
  );
  const asset = resolveBuyAsset(catalog, order.currencyCode);
  return { asset, currency, amounts: buyOrderAmounts(order, asset, currency) };
}
