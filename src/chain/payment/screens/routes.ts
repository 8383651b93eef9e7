import { lazyScreen } from "@/ui/navigation/lazyScreen";
import type { RoutesOf } from "@/ui/navigation/route";
import type { PaymentSentParams } from "../confirm/paymentSent";

export type PaymentRoutes = {
  sendProgress: undefined;
  paymentSent: PaymentSentParams;
};

export const paymentRoutes = {
  sendProgress: {
    component: lazyScreen(async () => (await import("./SendProgress")).SendProgress),
    title: undefined,
    hasWayBack: false,
    path: "home",
  },
  paymentSent: {
    component: lazyScreen(async () => (await import("./PaymentSent")).PaymentSent),
    title: "navigation:screenTitle.vexaTransactionStatus",
  },
} satisfies RoutesOf<PaymentRoutes>;

/**
 * Loads the code of these screens before a payment starts, since the connection may be lost by the time they're needed.
 */
export function preloadResultScreens(): void {
  paymentRoutes.sendProgress.component.preload();
  paymentRoutes.paymentSent.component.preload();
}
