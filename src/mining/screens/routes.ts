import { lazyScreen } from "@/ui/navigation/lazyScreen";
import type { RoutesOf } from "@/ui/navigation/route";

type OfProfile = { profileId: string };
type OfMiners = OfProfile & {
  /** The profile's user name at the pool. */
  username: string;
};

export type MiningRoutes = {
  miningLogin: undefined;
  miningRegister: undefined;
  miningCreateProfile: undefined;
  miningEditProfile: OfProfile;
  miningSetupGuidance: OfProfile;
  miningActiveWorkers: OfMiners;
  miningContributionHistory: OfMiners;
  /** `url` names the shop that is trusted: it comes from the remote configuration, never from a link. */
  miningPurchaseWebView: { url?: string } | undefined;
  miningInsufficientBalance: undefined;
};

export const miningTab = lazyScreen(async () => (await import("./Mining")).Mining);

// Those of the pool have no address: a reload leads to the tab, which knows what to show.
export const miningRoutes = {
  miningLogin: {
    component: lazyScreen(async () => (await import("./Login")).Login),
    title: "navigation:screenTitle.miningLogin",
  },
  miningRegister: {
    component: lazyScreen(async () => (await import("./Register")).Register),
    title: "navigation:screenTitle.miningRegister",
  },
  miningCreateProfile: {
    component: lazyScreen(async () => (await import("./CreateProfile")).CreateProfile),
    title: "navigation:screenTitle.miningCreateProfile",
  },
  miningEditProfile: {
    component: lazyScreen(async () => (await import("./EditProfile")).EditProfile),
    title: "navigation:screenTitle.miningEditProfile",
  },
  miningSetupGuidance: {
    component: lazyScreen(async () => (await import("./SetupGuidance")).SetupGuidance),
    title: "navigation:screenTitle.miningSetupGuidance",
  },
  miningActiveWorkers: {
    component: lazyScreen(async () => (await import("./ActiveWorkers")).ActiveWorkers),
    title: "navigation:screenTitle.miningActiveWorkers",
  },
  miningContributionHistory: {
    component: lazyScreen(async () => (await import("./ContributionHistory")).ContributionHistory),
    title: "navigation:screenTitle.miningContributionHistory",
  },
  miningPurchaseWebView: {
    component: lazyScreen(
      async () => (await import("./MiningPurchaseWebView")).MiningPurchaseWebView,
    ),
    title: "miningBuy:webview.title",
    // It goes on under the payment screens: the page learns of the payment there.
    staysLive: true,
    address: "home",
  },
  miningInsufficientBalance: {
    component: lazyScreen(
      async () => (await import("./MiningInsufficientBalance")).MiningInsufficientBalance,
    ),
    title: "own:shop.missing.title",
  },
} satisfies RoutesOf<MiningRoutes>;
