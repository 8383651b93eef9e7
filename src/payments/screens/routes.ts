import type { PaymentDeepLinkRequest } from "@/contacts/scanning/paymentLink";
import { lazyScreen } from "@/ui/navigation/lazyScreen";
import type { RoutesOf } from "@/ui/navigation/route";
import type { MerchantPayRequest } from "@/user/useMiningPaymentStore";

export type PaymentReviewRoutes = {
  /** `merchantPayment`: the checkout page asks for it. */
  paymentSend: PaymentDeepLinkRequest & { merchantPayment?: MerchantPayRequest };
};

export const paymentReviewRoutes = {
  paymentSend: {
    component: lazyScreen(async () => (await import("./PaymentSend")).PaymentSend),
    title: "navigation:screenTitle.paymentSend",
    // A shop's token is among its parameters.
    address: "home",
  },
} satisfies RoutesOf<PaymentReviewRoutes>;
