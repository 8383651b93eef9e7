import { useNavigation } from "@react-navigation/native";

type Routes = ReactNavigation.RootParamList;

/** A screen with its parameters, where a rule decides which of several opens. */
export type Way<Name extends keyof Routes = keyof Routes> = {
  [N in Name]: { route: N; params: Routes[N] };
}[Name];

type Level = {
  getState(): { routeNames: readonly string[] } | undefined;
  getParent(): Level | undefined;
  navigate(name: string, params?: object): void;
};

/** Gives the way to a screen that a rule has picked; undefined where nobody knows that screen. */
export function useWays(): (way: Way) => (() => void) | undefined {
  const navigation = useNavigation() as unknown as Level;
  return ({ route, params }) => {
    for (let level: Level | undefined = navigation; level; level = level.getParent()) {
      if (level.getState()?.routeNames.includes(route)) {
        return () => navigation.navigate(route, params);
      }
    }
    return undefined;
  };
}
