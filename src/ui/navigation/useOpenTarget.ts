import { useNavigation } from "@react-navigation/native";
import { useCallback } from "react";

type Routes = ReactNavigation.RootParamList;

/** A screen and its parameters, for when a rule decides which of several screens opens. */
export type NavTarget<Name extends keyof Routes = keyof Routes> = {
  [N in Name]: { route: N; params: Routes[N] };
}[Name];

type UntypedNavigation = { navigate: (route: string, params?: object) => void };

/** Opens the screen that a rule has picked. */
export function useOpenTarget(): (way: NavTarget) => void {
  const { navigate } = useNavigation() as unknown as UntypedNavigation;
  return useCallback(({ route, params }) => navigate(route, params), [navigate]);
}
