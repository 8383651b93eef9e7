import { lazyScreen } from "@/ui/navigation/lazyScreen";
import type { RoutesOf } from "@/ui/navigation/route";
import type { NvtSendSummaryParams } from "../confirm/tokenPaymentParams";

export type NvtDetailParams = {
  identifier: string;
  /** Shown until the token has loaded. */
  symbol?: string;
  /** Opens the payment form immediately. */
  autoSend?: boolean;
};

export type NvtTransactionSummaryParams = {
  txHash: string;
  timestamp?: number | string;
  operation: "send" | "mint" | "burn";
  /** In tokens, as typed. */
  amount: string;
  /** Empty for a burn. */
  recipient: string;
  nvtSymbol: string;
  /** With its unit. By default, the usual fee in KELV. */
  gasFee?: string;
};

export type TokenRoutes = {
  nvtDetail: NvtDetailParams;
  nvtRegister: undefined;
  nvtSendSummary: NvtSendSummaryParams;
  nvtTransactionSummary: NvtTransactionSummaryParams;
};

export const tokenRoutes = {
  nvtDetail: {
    component: lazyScreen(async () => (await import("./NVTDetail")).NVTDetail),
    title: "navigation:screenTitle.nvtDetail",
    options: ({ symbol }) => (symbol ? { title: symbol } : {}),
    path: ["identifier"],
  },
  nvtRegister: {
    component: lazyScreen(async () => (await import("./NVTRegister")).NVTRegister),
    title: "navigation:screenTitle.nvtRegister",
    path: [],
  },
  nvtSendSummary: {
    component: lazyScreen(async () => (await import("./NVTSendSummary")).NVTSendSummary),
    title: "navigation:screenTitle.transactionSummary",
    // This screen runs the payment that the progress page shows.
    staysLive: true,
  },
  nvtTransactionSummary: {
    component: lazyScreen(
      async () => (await import("./NVTTransactionSummary")).NVTTransactionSummary,
    ),
    title: "navigation:screenTitle.nvtTransactionSummary",
  },
} satisfies RoutesOf<TokenRoutes>;
