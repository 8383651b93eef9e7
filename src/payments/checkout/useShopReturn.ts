import { useNavigation } from "@react-navigation/native";
import type { PaymentSentReturnTo } from "@/chain/payment/confirm/paymentSent";
import { leadBack } from "@/chain/payment/confirm/presentPaymentSent";
import { useWayTo } from "@/ui/parts/useWayTo";

/** Back to the shop's checkout page, from which every such order comes; to the wallet while there is no such page. */
export function useShopReturn() {
  const navigation = useNavigation();
  const hasShop = useWayTo("miningPurchaseWebView") !== undefined;
  const returnTo: PaymentSentReturnTo = hasShop
    ? { kind: "screen", route: "miningPurchaseWebView" }
    : { kind: "home", screen: "wallet" };
  return { hasShop, returnTo, goBack: () => leadBack(navigation, returnTo) };
}
