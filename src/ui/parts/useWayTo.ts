import { useNavigation } from "@react-navigation/native";

/**
 * Screens that lead somewhere already but aren't built yet, with what their callers hand them. Whoever builds one
 * takes its line out here, and the compiler shows him every place that leads to it.
 */
export type RoutesToCome = {
  tradeOrders: { type?: "swap" | "buy" | "airdrop" } | undefined;
};

type Routes = ReactNavigation.RootParamList & RoutesToCome;
type Params<Value> = undefined extends Value ? [params?: Value] : [params: Value];

/** A screen with its parameters, where a rule decides which of several opens. */
export type Way<Name extends keyof Routes = keyof Routes> = {
  [N in Name]: { route: N; params: Routes[N] };
}[Name];

type Level = {
  getState(): { routeNames: readonly string[] } | undefined;
  getParent(): Level | undefined;
  navigate(name: string, params?: object): void;
};

/** Gives the way to a screen that a rule has picked; undefined as long as that screen isn't built. */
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

/**
 * Opens a screen that may not be built yet; undefined as long as it isn't, so that what leads there can stay away.
 * For every other screen: `useNavigation().navigate`.
 */
export function useWayTo<Name extends keyof RoutesToCome>(
  route: Name,
): ((...params: Params<RoutesToCome[Name]>) => void) | undefined {
  const ways = useWays();
  const wayWith = (params?: RoutesToCome[Name]) => ways({ route, params } as Way);
  return wayWith() && ((...[params]) => wayWith(params)?.());
}
