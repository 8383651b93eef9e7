/*
 * Declares the account screens twice: once as a type with the parameters that each route takes,
 * and once as a table with its component and title. Each component is imported dynamically, so its
 * module is requested only when the function given to `lazyScreen` runs. A new screen needs an
 * entry in both places.
 */
import { lazyScreen } from "@/ui/navigation/lazyScreen";
import type { RoutesOf } from "@/ui/navigation/route";

/**
 * Undefined means that a route takes no parameters. Recovery phrases and found accounts must not
 * be added here; they go through the handovers in `setup/handover.ts`.
 */
export type AccountRoutes = {
  setUpAccount: { isAddNewAccount?: boolean } | undefined;
  createAccount: undefined;
  importAccount: undefined;
  mnemonicDisplay: undefined;
  mnemonicVerify: undefined;
  accountVerification: undefined;
  accountUpgrade: undefined;
  accountDetails: undefined;
};

/**
 * `satisfies` checks the table against the parameter type but keeps the exact type of each entry,
 * which an annotation would widen.
 */
export const accountRoutes = {
  setUpAccount: {
    component: lazyScreen(async () => (await import("./SetupAccount")).SetupAccount),
    title: "navigation:screenTitle.setup",
    hasWayBack: false,
  },
  createAccount: {
    component: lazyScreen(async () => (await import("./CreateAccount")).CreateAccount),
    title: "navigation:screenTitle.createAccount",
  },
  importAccount: {
    component: lazyScreen(async () => (await import("./ImportAccount")).ImportAccount),
    title: "navigation:screenTitle.importAccount",
  },
  mnemonicDisplay: {
    component: lazyScreen(async () => (await import("./MnemonicDisplay")).MnemonicDisplay),
    title: "navigation:screenTitle.mnemonicDisplay",
  },
  mnemonicVerify: {
    component: lazyScreen(async () => (await import("./MnemonicVerify")).MnemonicVerify),
    title: "navigation:screenTitle.mnemonicVerify",
  },
  accountVerification: {
    component: lazyScreen(async () => (await import("./AccountVerification")).AccountVerification),
    title: "navigation:screenTitle.importAccount",
  },
  accountUpgrade: {
    component: lazyScreen(async () => (await import("./AccountUpgrade")).AccountUpgrade),
    title: "navigation:screenTitle.accountUpgrade",
    hasWayBack: false,
  },
  accountDetails: {
    component: lazyScreen(async () => (await import("./AccountDetails")).AccountDetails),
    title: "navigation:screenTitle.accountDetails",
    path: [],
  },
} satisfies RoutesOf<AccountRoutes>;
