import { loadedOnFirstUse } from "@/ui/kit/parts/loadedOnFirstUse";
import type { RoutesOf } from "@/ui/kit/parts/route";

export type AccountRoutes = {
  setUpAccount: undefined;
};

export const accountRoutes = {
  setUpAccount: {
    component: loadedOnFirstUse(async () => (await import("./SetupAccount")).SetupAccount),
    title: "navigation:screenTitle.setup",
    hasWayBack: false,
  },
} satisfies RoutesOf<AccountRoutes>;
