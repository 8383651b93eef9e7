/*
 * Describes the remittance screens for navigation: which parameters each one takes, and which
 * component, title key and path belong to it. The parameter types and the table share their keys,
 * and the satisfies clause makes the compiler check one against the other without widening the
 * table's own type. Each component sits in a function with a dynamic import.
 */
import { lazyScreen } from "@/ui/navigation/lazyScreen";
import type { RoutesOf } from "@/ui/navigation/route";

/**
 * Undefined as the type means that a screen takes no parameters. A screen needs an entry under the
 * same key here and in the table below.
 */
export type RemitRoutes = {
  brelRemitSender: undefined;
  brelRemitPayees: undefined;
  /** Without an ID, the screen adds a new payee. */
  brelRemitPayee: { beneficiaryId?: string } | undefined;
  /**
   * The table gives this screen the path "home" instead of a list, so the ID isn't listed there.
   */
  brelRemitSend: { beneficiaryId?: string } | undefined;
  /** The deposit address is never part of the URL, or whoever sends a link could choose where the money goes. */
  brelRemitIntent: { intentId: string; depositAddress?: string };
  brelRemitHistory: undefined;
  brelRemitPayout: { payoutId: string };
};

/**
 * A path list holds parameter names: brelRemitIntent lists intentId but leaves out depositAddress.
 * The payee screen also sets allowsMissingIds, because its beneficiaryId is optional.
 */
export const remitRoutes = {
  brelRemitSender: {
    component: lazyScreen(async () => (await import("./BrelRemitSender")).BrelRemitSender),
    title: "navigation:screenTitle.remitSender",
    path: [],
  },
  brelRemitPayees: {
    component: lazyScreen(async () => (await import("./BrelRemitPayees")).BrelRemitPayees),
    title: "navigation:screenTitle.remitPayees",
    path: [],
  },
  brelRemitPayee: {
    component: lazyScreen(async () => (await import("./BrelRemitPayeeForm")).BrelRemitPayeeForm),
    title: "navigation:screenTitle.remitPayee",
    path: ["beneficiaryId"],
    allowsMissingIds: true,
  },
  brelRemitSend: {
    component: lazyScreen(async () => (await import("./BrelRemitSend")).BrelRemitSend),
    title: "navigation:screenTitle.remitSend",
    path: "home",
  },
  brelRemitIntent: {
    component: lazyScreen(async () => (await import("./BrelRemitIntent")).BrelRemitIntent),
    title: "navigation:screenTitle.remitIntent",
    path: ["intentId"],
  },
  brelRemitHistory: {
    component: lazyScreen(async () => (await import("./BrelRemitHistory")).BrelRemitHistory),
    title: "navigation:screenTitle.remitHistory",
    path: [],
  },
  brelRemitPayout: {
    component: lazyScreen(
      async () => (await import("./BrelRemitPayoutDetail")).BrelRemitPayoutDetail,
    ),
    title: "navigation:screenTitle.remitPayout",
    path: ["payoutId"],
  },
} satisfies RoutesOf<RemitRoutes>;
