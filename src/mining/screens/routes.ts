import { loadedOnFirstUse } from "@/ui/parts/loadedOnFirstUse";
import type { RoutesOf } from "@/ui/parts/route";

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

export const miningTab = loadedOnFirstUse(async () => (await import("./Mining")).Mining);

// Those of the pool have no address: a reload leads to the tab, which knows what to show.
export const miningRoutes = {
  miningLogin: {
    component: loadedOnFirstUse(async () => (await import("./Login")).Login),
    title: "navigation:screenTitle.miningLogin",
  },
  miningRegister: {
    component: loadedOnFirstUse(async () => (await import("./Register")).Register),
    title: "navigation:screenTitle.miningRegister",
  },
  miningCreateProfile: {
    component: loadedOnFirstUse(async () => (await import("./CreateProfile")).CreateProfile),
    title: "navigation:screenTitle.miningCreateProfile",
  },
  miningEditProfile: {
    component: loadedOnFirstUse(async () => (await import("./EditProfile")).EditProfile),
    title: "navigation:screenTitle.miningEditProfile",
  },
  miningSetupGuidance: {
    component: loadedOnFirstUse(async () => (await import("./SetupGuidance")).SetupGuidance),
    title: "navigation:screenTitle.miningSetupGuidance",
  },
  miningActiveWorkers: {
    component: loadedOnFirstUse(async () => (await import("./ActiveWorkers")).ActiveWorkers),
    title: "navigation:screenTitle.miningActiveWorkers",
  },
  miningContributionHistory: {
    component: loadedOnFirstUse(
      async () => (await import("./ContributionHistory")).ContributionHistory,
    ),
    title: "navigation:screenTitle.miningContributionHistory",
  },
  miningPurchaseWebView: {
    component: loadedOnFirstUse(
      async () => (await import("./MiningPurchaseWebView")).MiningPurchaseWebView,
    ),
    title: "miningBuy:webview.title",
    // It goes on under the payment screens: the page learns of the payment there.
    staysLive: true,
    address: "home",
  },
  miningInsufficientBalance: {
    component: loadedOnFirstUse(
      async () => (await import("./MiningInsufficientBalance")).MiningInsufficientBalance,
    ),
    title: "own:shop.missing.title",
  },
} satisfies RoutesOf<MiningRoutes>;
