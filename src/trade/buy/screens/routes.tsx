import { lazyScreen } from "@/ui/navigation/lazyScreen";
import type { RoutesOf } from "@/ui/navigation/route";
import type { BuySource, PaymentSelection } from "../newOrder/paymentMethods";
import type { PayCategory } from "../tieredQuote";
import { KavoHeader } from "./KavoHeader";

export type KavoParams = { assetId?: string; source?: BuySource };

/** The terms of a purchase whose order hasn't been created yet. Amounts are in whole units. */
export type KavoConfirmationParams = {
  assetId: string;
  payCategory: PayCategory;
  payAmount: string;
  receiveAmount: string;
  currencyCode: string;
  recipient: string;
  validityInSeconds: number;
  /** The layer-2 address that gets the bonus. */
  airdropRecipient?: string;
  selectedSource: PaymentSelection["source"];
  selectedCurrencyId: string;
};

export type BuyRoutes = {
  kavo: KavoParams | undefined;
  kavoConfirmation: KavoConfirmationParams;
  kavoOrders: undefined;
};

export const buyRoutes = {
  kavo: {
    component: lazyScreen(async () => (await import("./Kavo")).Kavo),
    title: "navigation:screenTitle.buyCrypto",
    path: [],
    options: ({ assetId }) => ({ header: () => <KavoHeader assetId={assetId} /> }),
  },
  kavoConfirmation: {
    component: lazyScreen(async () => (await import("./KavoConfirmation")).KavoConfirmation),
    title: "navigation:screenTitle.transactionSummary",
    path: "home",
    options: () => ({ gestureEnabled: false }),
  },
  kavoOrders: {
    component: lazyScreen(async () => (await import("./KavoOrders")).KavoOrders),
    title: "navigation:screenTitle.orders",
    path: [],
  },
} satisfies RoutesOf<BuyRoutes>;
