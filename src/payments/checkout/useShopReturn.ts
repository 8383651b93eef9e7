import { useNavigation } from "@react-navigation/native";
import type { PaymentSentReturnTo } from "@/chain/payment/confirm/paymentSent";
import { leavePayment } from "@/chain/payment/confirm/presentPaymentSent";

const SHOP = "miningPurchaseWebView";

/** Goes back to the shop if its screen is still open below this one, otherwise to the wallet. */
export function useShopReturn() {
  const navigation = useNavigation();
  const hasShop = navigation.getState()?.routes.some(({ name }) => name === SHOP) ?? false;
  const returnTo: PaymentSentReturnTo = hasShop
    ? { kind: "screen", route: SHOP }
    : { kind: "home", screen: "wallet" };
  return { hasShop, returnTo, goBack: () => leavePayment(navigation, returnTo) };
}
