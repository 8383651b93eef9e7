// What an order itself doesn't tell: the names and decimals of what it is about.
import type { SwapOrder } from "@/swap/relay/order";
import type { SwapSupportedAsset, SwapSupportedNvt } from "@/swap/relay/terms";
import { findSupportedAsset } from "@/swap/relay/terms";
import { entryOf, type ByName } from "@/base/collections/entriesByName";
import type { OtherAssetsSwapMetadata } from "@/user/otherAssets/useOtherAssetsStore";
import type { PayOrderDetails } from "../buy/payOrder";
import type { Catalogue } from "../buy/purchaseOptions";
import { buyOrderAmounts, resolveBuyAsset, swapOrderAmounts } from "./orderAmounts";

export type OrderTerms = {
  tokens: readonly SwapSupportedNvt[];
  stablecoins: readonly SwapSupportedAsset[];
  /** What this device remembers of the swaps that it has made. */
  metadata: ByName<OtherAssetsSwapMetadata>;
  catalogue: Catalogue;
  /** The dollar token. */
  dolv: { identifier: string; symbol: string; decimals: number | undefined };
};

export function swapTermsOf(order: SwapOrder, { tokens, stablecoins, metadata }: OrderTerms) {
  const made = entryOf(metadata, order.swap_id);
  const identifier = order.nvt_identifier || made?.nvtIdentifier || "";
  const listed = tokens.find((token) => token.identifier === identifier);
  /** Without a name of its own the token is called by its kind. */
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

export function buyTermsOf(order: PayOrderDetails, { catalogue }: Pick<OrderTerms, "catalogue">) {
  const currency = catalogue.paymentCurrencies.find(
    ({ id }) => id === order.paymentIntentCryptoCurrencyId,
  );
  const asset = resolveBuyAsset(catalogue, order.currencyCode);
  return { asset, currency, amounts: buyOrderAmounts(order, asset, currency) };
}
