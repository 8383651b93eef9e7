// Every screen of the app. To add a feature, import its `screens/routes.ts` here, and add its routes to `AppRoutes` and
// `appRoutes`. That file looks like this (`ui/navigation/route.ts` lists all options of a route):
//
//   export type SendRoutes = { send: { assetId?: string }; paymentSent: { txid: string } };
//   export const sendRoutes = {
//     send: {
//       component: lazyScreen(async () => (await import("./SendScreen")).SendScreen),
//       title: "navigation:screenTitle.sendScreen",
//     },
//     paymentSent: { ..., title: undefined, hasWayBack: false },
//   } satisfies RoutesOf<SendRoutes>;
//
// The screen reads its parameters with `useRoute<RouteProp<SendRoutes, "send">>().params`. To open another feature's
// screen, use its route name: `useNavigation().navigate("name", params)`. `tabs.ts` lists the home screen's tabs.
import { remitRoutes, type RemitRoutes } from "@/card/remit/screens/routes";
import { cardRoutes, type CardRoutes } from "@/card/screens/routes";
import { accountRoutes, type AccountRoutes } from "@/chain/accounts/screens/routes";
import { paymentRoutes, type PaymentRoutes } from "@/chain/payment/screens/routes";
import { tokenRoutes, type TokenRoutes } from "@/chain/tokens/screens/routes";
import { outputsRoutes, type OutputsRoutes } from "@/chain/utxo/screens/routes";
import { walletRoutes, type WalletRoutes } from "@/chain/wallet/screens/routes";
import { sendRoutes, type SendRoutes } from "@/chain/wallet/screens/sendRoutes";
import { contactRoutes, type ContactRoutes } from "@/contacts/screens/routes";
import { otherAssetsRoutes, type OtherAssetsRoutes } from "@/otherassets/screens/routes";
import {
  type OtherAssetsSendRoutes,
  otherAssetsSendRoutes,
} from "@/otherassets/send/screens/routes";
import { earnRoutes, type EarnRoutes } from "@/earn/screens/routes";
import { vexaRoutes, type VexaRoutes } from "@/layer2/screens/routes";
import { miningRoutes, type MiningRoutes } from "@/mining/screens/routes";
import { paymentReviewRoutes, type PaymentReviewRoutes } from "@/payments/screens/routes";
import { securityRoutes, type SecurityRoutes } from "@/security/screens/routes";
import { settingsRoutes, type SettingsRoutes } from "@/settings/screens/routes";
import { swapRoutes, type SwapRoutes } from "@/swap/screens/routes";
import { buyRoutes, type BuyRoutes } from "@/trade/buy/screens/routes";
import { tradeOrderRoutes, type TradeOrderRoutes } from "@/trade/orders/screens/routes";
import { tradeRoutes, type TradeRoutes } from "@/trade/screens/routes";
import { connectRoutes, type ConnectRoutes } from "@/walletconnect/screens/routes";
import { lazyScreen } from "@/ui/navigation/lazyScreen";
import type { RouteOf, RoutesOf } from "@/ui/navigation/route";
import type { TabRoute } from "./tabs";

type HomeRoutes = { home: { screen: TabRoute } | undefined };

export const homeRoutes = {
  home: {
    component: lazyScreen(async () => (await import("./home/Navigation")).Navigation),
    title: undefined,
  },
} satisfies RoutesOf<HomeRoutes>;

export type AppRoutes = HomeRoutes &
  AccountRoutes &
  WalletRoutes &
  SendRoutes &
  PaymentRoutes &
  TokenRoutes &
  OutputsRoutes &
  ContactRoutes &
  CardRoutes &
  RemitRoutes &
  OtherAssetsSendRoutes &
  VexaRoutes &
  PaymentReviewRoutes &
  EarnRoutes &
  SecurityRoutes &
  OtherAssetsRoutes &
  SwapRoutes &
  BuyRoutes &
  TradeRoutes &
  TradeOrderRoutes &
  MiningRoutes &
  ConnectRoutes &
  SettingsRoutes;

export const appRoutes: Record<keyof AppRoutes, RouteOf> = {
  ...homeRoutes,
  ...accountRoutes,
  ...walletRoutes,
  ...sendRoutes,
  ...paymentRoutes,
  ...tokenRoutes,
  ...outputsRoutes,
  ...contactRoutes,
  ...cardRoutes,
  ...remitRoutes,
  ...otherAssetsSendRoutes,
  ...vexaRoutes,
  ...paymentReviewRoutes,
  ...earnRoutes,
  ...securityRoutes,
  ...otherAssetsRoutes,
  ...swapRoutes,
  ...buyRoutes,
  ...tradeRoutes,
  ...tradeOrderRoutes,
  ...miningRoutes,
  ...connectRoutes,
  ...settingsRoutes,
};

declare global {
  // oxlint-disable-next-line typescript/no-namespace -- the navigation library reads the routes from here
  namespace ReactNavigation {
    interface RootParamList extends AppRoutes {}
  }
}
