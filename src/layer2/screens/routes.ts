import { lazyScreen } from "@/ui/navigation/lazyScreen";
import type { RoutesOf } from "@/ui/navigation/route";
import type {
  VexaTransactionResultParams,
  VexaTransactionSummaryParams,
} from "../send/vexaTransfer";
import { getVexaAsset } from "../vexaAssets";

export type VexaSendParams = {
  /** Filled in, and free to be changed. */
  initialAddress?: string;
  /** The coin without it. */
  assetSymbol?: string;
};

export type VexaTransactionDetailParams = {
  txHash: string;
  /** Of the account that looks. */
  currentAddress: string;
  /** What a transfer of tokens has moved, without its sign; the transaction itself tells only of coins. */
  tokenAmount?: string;
  tokenSymbol?: string;
  /** Of that transfer: tokens may come in through a transaction of one's own. */
  isSent?: boolean;
};

export type VexaRoutes = {
  vexaSend: VexaSendParams | undefined;
  vexaTransactionSummary: VexaTransactionSummaryParams;
  vexaTransactionStatus: VexaTransactionResultParams;
  vexaTransactionDetail: VexaTransactionDetailParams;
  vexaTokenDetail: { symbol: string };
  vexaAccountDetails: undefined;
  vexaBackup: undefined;
};

export const vexaTab = lazyScreen(async () => (await import("./Vexa")).Vexa);

export const vexaRoutes = {
  vexaSend: {
    component: lazyScreen(async () => (await import("./VexaSend")).VexaSend),
    title: "navigation:screenTitle.vexaSend",
    address: "home",
  },
  vexaTransactionSummary: {
    component: lazyScreen(
      async () => (await import("./VexaTransactionSummary")).VexaTransactionSummary,
    ),
    title: "navigation:screenTitle.transactionSummary",
    // It runs the payment.
    staysLive: true,
    address: "home",
  },
  vexaTransactionStatus: {
    component: lazyScreen(
      async () => (await import("./VexaTransactionResult")).VexaTransactionResult,
    ),
    title: "navigation:screenTitle.vexaTransactionStatus",
    hasWayBack: false,
    address: "home",
  },
  // Without an address: a link must not choose the amount that it shows.
  vexaTransactionDetail: {
    component: lazyScreen(
      async () => (await import("./VexaTransactionDetailScreen")).VexaTransactionDetailScreen,
    ),
    title: "navigation:screenTitle.vexaTransactionDetail",
  },
  vexaTokenDetail: {
    component: lazyScreen(async () => (await import("./VexaTokenDetail")).VexaTokenDetail),
    title: "navigation:screenTitle.vexaTokenDetail",
    address: ["symbol"],
    options: ({ symbol }) => ({ title: getVexaAsset(symbol) && symbol }),
  },
  vexaAccountDetails: {
    component: lazyScreen(async () => (await import("./VexaAccountDetails")).VexaAccountDetails),
    title: "navigation:screenTitle.vexaAccountDetails",
    address: [],
  },
  vexaBackup: {
    component: lazyScreen(async () => (await import("./VexaBackup")).VexaBackup),
    title: "navigation:screenTitle.vexaBackup",
  },
} satisfies RoutesOf<VexaRoutes>;
