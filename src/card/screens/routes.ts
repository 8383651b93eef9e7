import { lazyScreen } from "@/ui/navigation/lazyScreen";
import type { RoutesOf } from "@/ui/navigation/route";
import type { KycChoice } from "../identity/useBrelKycRestriction";

export const cardTab = lazyScreen(async () => (await import("./BrelCardScreen")).BrelCardScreen);

export type CardRoutes = {
  brelInbox: undefined;
  brelAccountSecurity: undefined;
  brelChangeEmail: undefined;
  brelKycStatus: undefined;
  brelKycWaitlist: KycChoice;
};

export const cardRoutes = {
  brelInbox: {
    component: lazyScreen(async () => (await import("./BrelInbox")).BrelInbox),
    title: "navigation:screenTitle.cardInbox",
    path: [],
  },
  brelAccountSecurity: {
    component: lazyScreen(async () => (await import("./BrelAccountSecurity")).BrelAccountSecurity),
    title: "card:accountSecurity.title",
    path: [],
  },
  brelChangeEmail: {
    component: lazyScreen(async () => (await import("./BrelChangeEmail")).BrelChangeEmail),
    title: "card:signIn.switchEmail",
    path: [],
  },
  brelKycStatus: {
    component: lazyScreen(async () => (await import("./BrelKycStatus")).BrelKycStatus),
    title: "navigation:screenTitle.kycStatus",
    path: [],
  },
  brelKycWaitlist: {
    component: lazyScreen(async () => (await import("./BrelKycWaitlist")).BrelKycWaitlist),
    title: "card:dezivuKyc.waitlistScreenTitle",
    path: ["residence", "nationality"],
  },
} satisfies RoutesOf<CardRoutes>;
