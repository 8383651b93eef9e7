import { useNavigation } from "@react-navigation/native";

type Level = {
  getState(): { routeNames: readonly string[] } | undefined;
  getParent(): Level | undefined;
  navigate(name: string, params?: object): void;
};

/**
 * Opens a screen of another feature by its route's name; undefined as long as no feature has joined that
 * route, so that what leads there can stay away.
 */
export function useWayTo(route: string): ((params?: object) => void) | undefined {
  const navigation = useNavigation() as unknown as Level;
  for (let level: Level | undefined = navigation; level; level = level.getParent()) {
    if (level.getState()?.routeNames.includes(route)) {
      return (params) => navigation.navigate(route, params);
    }
  }
  return undefined;
}
