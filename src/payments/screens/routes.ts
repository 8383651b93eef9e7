import type { PaymentDeepLinkRequest } from "@/contacts/scanning/paymentLink";
import { lazyScreen } from "@/ui/navigation/lazyScreen";
import type { RoutesOf } from "@/ui/navigation/route";
import type { MerchantPayRequest } from "@/user/useMiningPaymentStore";

export type PaymentReviewRoutes = {
  /** `merchantPayment` is set if the request comes from the checkout page. */
  paymentSend: PaymentDeepLinkRequest & { merchantPayment?: MerchantPayRequest };
};

export const paymentReviewRoutes = {
  paymentSend: {
    component: lazyScreen(async () => (await import("./PaymentSend")).PaymentSend),
    title: "navigation:screenTitle.paymentSend",
    // The parameters may include a merchant's token, which must not appear in the URL.
    path: "home",
  },
} satisfies RoutesOf<PaymentReviewRoutes>;
