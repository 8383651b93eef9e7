import { loadedOnFirstUse } from "@/ui/kit/parts/loadedOnFirstUse";
import type { RoutesOf } from "@/ui/kit/parts/route";
import type { NvtSendSummaryParams } from "../confirm/tokenPaymentParams";

export type TokenRoutes = {
  nvtSendSummary: NvtSendSummaryParams;
};

export const tokenRoutes = {
  nvtSendSummary: {
    component: loadedOnFirstUse(async () => (await import("./NVTSendSummary")).NVTSendSummary),
    title: "navigation:screenTitle.transactionSummary",
    // It runs the payment that the progress page shows.
    staysLive: true,
  },
} satisfies RoutesOf<TokenRoutes>;
