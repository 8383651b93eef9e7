// An order's two sides as the screens show them.
import type { NetworkMode } from "@/base/config/networkModes";
import { fromBaseUnits } from "@/otherassets/assets/units";
import { assetMeta } from "../assetMeta";
import type { PayOrderDetails } from "../payOrder";
import type { PaymentCurrency, BuyAssetInfo } from "../purchaseOptions";
import type { TokenLeg } from "./TokenFromTo";

/** The amount is "0" if the currency is unknown, since its decimals are unknown, too. */
export const paidLeg = (
  order: PayOrderDetails,
  currency: PaymentCurrency | undefined,
  name: string | undefined,
): TokenLeg => ({
  name: name ?? "",
  amount: currency ? fromBaseUnits(order.paymentIntentCryptoTotalAmount, currency.decimals) : "0",
  symbol: currency?.symbol,
  chain: currency?.chainId,
});

export function boughtLeg(
  order: PayOrderDetails,
  asset: BuyAssetInfo | undefined,
  networkMode: NetworkMode,
): TokenLeg {
  if (!asset) return { name: "", amount: "0" };
  const { displaySymbol, iconElement } = assetMeta(asset, networkMode);
  const amount = fromBaseUnits(order.totalAmount, asset.decimals);
  return { name: displaySymbol, amount, tokenIconElement: iconElement };
}
