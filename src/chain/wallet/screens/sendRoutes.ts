import { lazyScreen } from "@/ui/navigation/lazyScreen";
import type { RoutesOf } from "@/ui/navigation/route";
import type { TransactionSummaryParams } from "../../payment/confirm/paymentSummary";

export type SendScreenParams = {
  /** The token to send. By default, KELV. */
  assetId?: string;
  /** A saved contact. The form doesn't accept any other recipient. */
  addressBook?: { nickname: string; address: string };
  /** Filled in, but the user can change it. */
  initialAddress?: string;
};

export type SendRoutes = {
  send: SendScreenParams | undefined;
  transactionSummary: TransactionSummaryParams;
};

export const sendRoutes = {
  send: {
    component: lazyScreen(async () => (await import("./SendScreen")).SendScreen),
    title: "navigation:screenTitle.sendScreen",
    path: ["assetId"],
    allowsMissingIds: true,
  },
  transactionSummary: {
    component: lazyScreen(async () => (await import("./TransactionSummary")).TransactionSummary),
    title: "navigation:screenTitle.transactionSummary",
    // This screen runs the payment that the progress page shows.
    staysLive: true,
    path: "home",
  },
} satisfies RoutesOf<SendRoutes>;
