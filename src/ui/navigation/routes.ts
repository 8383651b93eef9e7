import { accountRoutes, type AccountRoutes } from "@/chain/accounts/screens/routes";
import type { RoutesOf } from "@/ui/kit/parts/route";

/** Every screen of the app. Each feature declares its own; here they are joined. */
export type AppRoutes = AccountRoutes;

export const appRoutes: RoutesOf<AppRoutes> = { ...accountRoutes };

declare global {
  // oxlint-disable-next-line typescript/no-namespace -- the navigation library reads the routes from here
  namespace ReactNavigation {
    interface RootParamList extends AppRoutes {}
  }
}
