import { loadedOnFirstUse } from "@/ui/parts/loadedOnFirstUse";
import type { RoutesOf } from "@/ui/parts/route";
import type { PaymentSentParams } from "../../payment/confirm/paymentSent";
import type { TransactionSummaryParams } from "../../payment/confirm/paymentSummary";

export type SendScreenParams = {
  /** The token to send; without it KELV. */
  assetId?: string;
  /** A saved contact: the only recipient that the form takes. */
  addressBook?: { nickname: string; address: string };
  /** Filled in, and free to be changed. */
  initialAddress?: string;
};

export type SendRoutes = {
  send: SendScreenParams | undefined;
  transactionSummary: TransactionSummaryParams;
  sendProgress: undefined;
  paymentSent: PaymentSentParams;
};

export const sendRoutes = {
  send: {
    component: loadedOnFirstUse(async () => (await import("./SendScreen")).SendScreen),
    title: "navigation:screenTitle.sendScreen",
    address: ["assetId"],
    copesWithoutIds: true,
  },
  transactionSummary: {
    component: loadedOnFirstUse(
      async () => (await import("./TransactionSummary")).TransactionSummary,
    ),
    title: "navigation:screenTitle.transactionSummary",
    // It runs the payment that the progress page shows.
    staysLive: true,
    address: "home",
  },
  sendProgress: {
    component: loadedOnFirstUse(
      async () => (await import("../../payment/screens/SendProgress")).SendProgress,
    ),
    title: undefined,
    hasWayBack: false,
    address: "home",
  },
  paymentSent: {
    component: loadedOnFirstUse(
      async () => (await import("../../payment/screens/PaymentSent")).PaymentSent,
    ),
    title: "navigation:screenTitle.vexaTransactionStatus",
  },
} satisfies RoutesOf<SendRoutes>;

/** Once a payment runs there may be no network to fetch the screens with that show it. */
export function fetchEndOfPayment(): void {
  sendRoutes.sendProgress.component.preload();
  sendRoutes.paymentSent.component.preload();
}
