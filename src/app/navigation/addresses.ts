// What the browser's address bar says: "/" for the wallet, "/vexa" for a tab, "/nvtDetail/<id>" for a screen that
// has declared an address. Any other screen goes by the address of the one below it.
import type { RouteOf } from "@/ui/parts/route";
import { appRoutes } from "./routes";
import { TABS } from "./tabs";

/** Holds the place of an id that isn't there before one that is. */
const MISSING = "-";

type Routes = Partial<Record<string, Pick<RouteOf, "address" | "copesWithoutIds">>>;
type Place = { name: string; params?: object };
type ShownPlace = Place & { state?: { index?: number; routes: readonly Place[] } };

function pathOf({ name, params, state }: ShownPlace, routes: Routes): string | undefined {
  if (name === "home") {
    const tab = state?.routes[state.index ?? 0]?.name;
    return tab && tab !== "wallet" ? `/${tab}` : "/";
  }
  const { address, copesWithoutIds } = routes[name] ?? {};
  if (address === "home") return "/";
  if (!address) return undefined;
  const given = address.map((id) => (params as Record<string, unknown> | undefined)?.[id]);
  const ids = given.map((id) => (typeof id === "string" ? id : undefined));
  const isCut = () => (copesWithoutIds ? ids.at(-1) === undefined : ids.includes(undefined));
  while (ids.length > 0 && isCut()) ids.pop();
  return `/${[name, ...ids].map((id = MISSING) => encodeURIComponent(id)).join("/")}`;
}

/** For the screens that lie over each other, the lowest first. */
export const addressOf = (places: readonly ShownPlace[], routes: Routes = appRoutes): string =>
  places.flatMap((place) => pathOf(place, routes) ?? []).at(-1) ?? "/";

/** The screens that an address opens; only the home screen for one that says nothing. */
export function placesAt(path: string, routes: Routes = appRoutes): Place[] {
  const [name = "", ...ids] = path.split("/").map(decode).filter(Boolean);
  if (Object.hasOwn(TABS, name)) return [{ name: "home", params: { screen: name } }];
  const { address, copesWithoutIds } = (Object.hasOwn(routes, name) && routes[name]) || {};
  if (!address || address === "home" || ids.length > address.length) return [{ name: "home" }];
  if (ids.length < address.length && !copesWithoutIds) return [{ name: "home" }];
  const given = ids
    .map((id, at) => [address[at], id])
    .filter(([, id]) => !copesWithoutIds || id !== MISSING);
  const params = Object.fromEntries(given) as object;
  return [{ name: "home" }, { name, params }];
}

function decode(part: string): string {
  try {
    return decodeURIComponent(part);
  } catch {
    return "";
  }
}
