import { lazyScreen } from "@/ui/navigation/lazyScreen";
import type { RoutesOf } from "@/ui/navigation/route";
import type {
  VexaTransactionResultParams,
  VexaTransactionSummaryParams,
} from "../send/vexaTransfer";
import { getVexaAsset } from "../vexaAssets";

export type VexaSendParams = {
  /** Prefills the recipient, which the user can still change. */
  initialAddress?: string;
  /** Defaults to the chain's native coin. */
  assetSymbol?: string;
};

export type VexaTransactionDetailParams = {
  txHash: string;
  /** The address whose history the transaction was opened from. */
  currentAddress: string;
  /** The amount of a token transfer, without its sign. The transaction itself only contains an amount of coins. */
  tokenAmount?: string;
  tokenSymbol?: string;
  /**
   * The direction of that token transfer. An account can also receive tokens through a transaction that it sent itself.
   */
  isSent?: boolean;
  /** Who sent and received the tokens. The transaction itself only names the token's contract. */
  sender?: string;
  recipient?: string;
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
    path: "home",
  },
  vexaTransactionSummary: {
    component: lazyScreen(
      async () => (await import("./VexaTransactionSummary")).VexaTransactionSummary,
    ),
    title: "navigation:screenTitle.transactionSummary",
    // The payment runs on this screen.
    staysLive: true,
    path: "home",
  },
  vexaTransactionStatus: {
    component: lazyScreen(
      async () => (await import("./VexaTransactionResult")).VexaTransactionResult,
    ),
    title: "navigation:screenTitle.vexaTransactionStatus",
    hasWayBack: false,
    path: "home",
  },
  // No path, since a link must not choose the amount and the addresses that are shown.
  vexaTransactionDetail: {
    component: lazyScreen(
      async () => (await import("./VexaTransactionDetailScreen")).VexaTransactionDetailScreen,
    ),
    title: "navigation:screenTitle.vexaTransactionDetail",
  },
  vexaTokenDetail: {
    component: lazyScreen(async () => (await import("./VexaTokenDetail")).VexaTokenDetail),
    title: "navigation:screenTitle.vexaTokenDetail",
    path: ["symbol"],
    options: ({ symbol }) => ({ title: getVexaAsset(symbol) && symbol }),
  },
  vexaAccountDetails: {
    component: lazyScreen(async () => (await import("./VexaAccountDetails")).VexaAccountDetails),
    title: "navigation:screenTitle.vexaAccountDetails",
    path: [],
  },
  vexaBackup: {
    component: lazyScreen(async () => (await import("./VexaBackup")).VexaBackup),
    title: "navigation:screenTitle.vexaBackup",
  },
} satisfies RoutesOf<VexaRoutes>;
