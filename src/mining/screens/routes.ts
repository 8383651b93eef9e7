import { lazyScreen } from "@/ui/navigation/lazyScreen";
import type { RoutesOf } from "@/ui/navigation/route";

type OfProfile = { profileId: string };
type OfMiners = OfProfile & {
  /** The profile's username at the pool. */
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
  /** `url` is the address of the trusted shop, so it must come from the remote configuration, never from a link. */
  miningPurchaseWebView: { url?: string } | undefined;
  miningInsufficientBalance: undefined;
};

export const miningTab = lazyScreen(async () => (await import("./Mining")).Mining);

// The pool's screens have no URL. A reload leads to the tab, which knows what to show.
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
    // Keeps running while the payment screens cover it, since that's when the page is told about the payment.
    staysLive: true,
    path: "home",
  },
  miningInsufficientBalance: {
    component: lazyScreen(
      async () => (await import("./MiningInsufficientBalance")).MiningInsufficientBalance,
    ),
    title: "own:shop.missing.title",
  },
} satisfies RoutesOf<MiningRoutes>;
