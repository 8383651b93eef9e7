import { useNavigation } from "@react-navigation/native";
import { useCallback } from "react";

type Routes = ReactNavigation.RootParamList;

/** A screen and its parameters, for code that decides which screen to open. */
export type NavTarget<Name extends keyof Routes = keyof Routes> = {
  [N in Name]: { route: N; params: Routes[N] };
}[Name];

type UntypedNavigation = { navigate: (route: string, params?: object) => void };

/** Opens the screen that a `NavTarget` names. */
export function useOpenTarget(): (way: NavTarget) => void {
  const { navigate } = useNavigation() as unknown as UntypedNavigation;
  return useCallback(({ route, params }) => navigate(route, params), [navigate]);
}
