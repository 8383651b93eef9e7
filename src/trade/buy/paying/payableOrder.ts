// Whether an order can be paid from the other-assets wallets now, and how much is due. Checked when a payment is
// prepared, and again right before it's sent.
import { bitcoinNetFor } from "@/base/addresses/bitcoinAddress";
import { asEvmRecipient } from "@/base/addresses/evmAddress";
import { parseTronRecipient } from "@/base/addresses/tronAddress";
import { zcashNetFor } from "@/base/addresses/zcashAddress";
import type { NetworkMode } from "@/base/config/networkModes";
import type { OtherAssetsAssetId, OtherAssetsNetwork } from "@/base/config/otherAssets";
import type { ServerConfig } from "@/base/config/serverConfig";
import { fromBaseUnits } from "@/otherassets/assets/units";
import { recipientProblem } from "@/otherassets/send/form/sendFormSchema";
import type { OtherAssetsSendParams } from "@/otherassets/send/sendParams";
import { buyServiceNow } from "../buyClock";
import { dueAmount, type PayOrderDetails } from "../payOrder";
import type { PaymentCurrency } from "../purchaseOptions";
import { getTradePaymentMatch } from "./paymentMatch";

/** With less time left, the payment might arrive after the order's end, and nothing would be bought. */
const MIN_TIME_LEFT_MS = 60_000;

type PayableOrderParams = {
  /** The order that the user wants to pay, and the currency to pay it in. */
  orderId: number;
  currency: PaymentCurrency;
  networkMode: NetworkMode;
  config: ServerConfig | null | undefined;
  isBeingPaid: boolean;
  now?: number;
};

type PayableOrder = {
  network: OtherAssetsNetwork;
  asset: OtherAssetsAssetId;
  recipient: string;
  /** In base units. */
  amount: string;
};

export function payableOrder(
  order: PayOrderDetails,
  params: PayableOrderParams,
): PayableOrder | undefined {
  const { currency, networkMode, config } = params;
  const { chainId, symbol } = currency;
  const match = getTradePaymentMatch(chainId, symbol, networkMode, config);
  const named = order.paymentIntentRecipient ?? "";
  const recipient = parseTronRecipient(named) ?? asEvmRecipient(named);
  const now = params.now ?? buyServiceNow(networkMode);
  const amount = dueAmount(order, now + MIN_TIME_LEFT_MS);
  const isPayable =
    order.id === params.orderId &&
    order.paymentIntentCryptoCurrencyId === currency.id &&
    !params.isBeingPaid &&
    recipient !== "" &&
    match !== undefined &&
    !recipientProblem(
      match.network,
      recipient,
      bitcoinNetFor(networkMode),
      zcashNetFor(networkMode),
    );
  return isPayable && amount ? { ...match, recipient, amount } : undefined;
}

/** Parameters that open the send form of the other-assets wallets with this payment filled in. */
export const sendParamsOf = (
  { network, recipient, amount }: PayableOrder,
  { orderId, currency }: Pick<PayableOrderParams, "orderId" | "currency">,
): OtherAssetsSendParams => ({
  defaultAssetSymbol: currency.symbol,
  defaultNetwork: network,
  defaultAddress: recipient,
  defaultAmount: fromBaseUnits(BigInt(amount), currency.decimals),
  buyOrderId: String(orderId),
});
