/*
 * Registers the two output screens, each imported when its lazy component loads. `satisfies`
 * checks the table against `OutputsRoutes` while keeping its exact types, so a new screen needs an
 * entry in both.
 */
import { lazyScreen } from "@/ui/navigation/lazyScreen";
import type { RoutesOf } from "@/ui/navigation/route";

export type OutputsRoutes = { utxoSplitting: undefined; utxoConsolidation: undefined };

export const outputsRoutes = {
  utxoSplitting: {
    component: lazyScreen(async () => (await import("./UTXOSplitting")).UTXOSplitting),
    title: "navigation:screenTitle.utxoSplitting",
    path: [],
  },
  utxoConsolidation: {
    component: lazyScreen(async () => (await import("./UTXOConsolidation")).UTXOConsolidation),
    title: undefined,
    options: () => ({ headerShown: true, title: "UTXO Consolidation" }),
    path: [],
  },
} satisfies RoutesOf<OutputsRoutes>;
