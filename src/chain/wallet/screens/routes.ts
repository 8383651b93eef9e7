import { lazyScreen } from "@/ui/navigation/lazyScreen";
import type { RoutesOf } from "@/ui/navigation/route";
import type { TransactionDetailParams } from "../history/transactionDetail";

export type ReceiveParams = {
  /** "VEXA" or "NVT". Anything else means KELV. */
  asset?: string;
  nvtSymbol?: string;
  nvtIdentifier?: string;
  /** A token on the layer-2 chain. By default, that chain's native coin. */
  vexaTokenSymbol?: string;
};

export type WalletRoutes = {
  kelvDetail: undefined;
  receive: ReceiveParams | undefined;
  transactionDetail: TransactionDetailParams;
  paymentScanner: undefined;
};

export const walletRoutes = {
  kelvDetail: {
    component: lazyScreen(async () => (await import("./KelvDetail")).KelvDetail),
    title: undefined,
    options: () => ({ headerShown: true, title: "KELV" }),
    path: [],
  },
  receive: {
    component: lazyScreen(async () => (await import("./ReceiveScreen")).ReceiveScreen),
    title: "navigation:screenTitle.receiveScreen",
    // Leaves out the symbol, since a link could show one token under another one's name.
    path: ["asset", "nvtIdentifier"],
    allowsMissingIds: true,
  },
  transactionDetail: {
    component: lazyScreen(
      async () => (await import("./TransactionDetailScreen")).TransactionDetailScreen,
    ),
    title: "navigation:screenTitle.transactionDetail",
  },
  paymentScanner: {
    component: lazyScreen(async () => (await import("./PaymentScanner")).PaymentScanner),
    title: undefined,
  },
} satisfies RoutesOf<WalletRoutes>;
