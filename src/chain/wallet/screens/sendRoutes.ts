import { lazyScreen } from "@/ui/navigation/lazyScreen";
import type { RoutesOf } from "@/ui/navigation/route";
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
};

export const sendRoutes = {
  send: {
    component: lazyScreen(async () => (await import("./SendScreen")).SendScreen),
    title: "navigation:screenTitle.sendScreen",
    address: ["assetId"],
    copesWithoutIds: true,
  },
  transactionSummary: {
    component: lazyScreen(async () => (await import("./TransactionSummary")).TransactionSummary),
    title: "navigation:screenTitle.transactionSummary",
    // It runs the payment that the progress page shows.
    staysLive: true,
    address: "home",
  },
} satisfies RoutesOf<SendRoutes>;
