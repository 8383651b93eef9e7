import { lazyScreen } from "@/ui/navigation/lazyScreen";
import type { RoutesOf } from "@/ui/navigation/route";

/** `redirectScreen` is where the setup of the first account continues. */
type Onboarding = { redirectScreen?: "createAccount" | "importAccount" };

export type SecurityRoutes = {
  setPasscode: Onboarding | undefined;
  enableTwoFactor: Onboarding | undefined;
  twoFactorSettings: undefined;
  changePasscode: undefined;
  security: undefined;
};

const TwoFactorAuth = lazyScreen(
  async () => (await import("./twoFactor/TwoFactorAuth")).TwoFactorAuth,
);

export const securityRoutes = {
  setPasscode: {
    component: lazyScreen(async () => (await import("./SetPasscode")).SetPasscode),
    title: "navigation:screenTitle.setPasscode",
  },
  enableTwoFactor: {
    component: TwoFactorAuth,
    title: "navigation:screenTitle.twoFactor",
    hasWayBack: false,
  },
  twoFactorSettings: {
    component: TwoFactorAuth,
    title: "navigation:screenTitle.twoFactor",
    path: [],
  },
  changePasscode: {
    component: lazyScreen(async () => (await import("./ChangePasscode")).ChangePasscode),
    title: "navigation:screenTitle.changePasscode",
    path: [],
  },
  security: {
    component: lazyScreen(async () => (await import("./security/Security")).Security),
    title: "navigation:screenTitle.security",
    path: [],
  },
} satisfies RoutesOf<SecurityRoutes>;
