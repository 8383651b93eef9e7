// What the browser's address bar shows: "/" for the wallet, "/vexa" for a tab, "/nvtDetail/<id>" for a screen that
// declares a path. Any other screen keeps the path of the one below it.
import type { RouteOf } from "@/ui/navigation/route";
import { appRoutes } from "./routes";
import { TABS } from "./tabs";

/** Stands in for a missing ID if another ID follows. */
const MISSING = "-";

type Routes = Partial<Record<string, Pick<RouteOf, "path" | "allowsMissingIds">>>;
type RouteState = { name: string; params?: object };
type ShownRoute = RouteState & { state?: { index?: number; routes: readonly RouteState[] } };

function routePath({ name, params, state }: ShownRoute, routes: Routes): string | undefined {
  if (name === "home") {
    const tab = state?.routes[state.index ?? 0]?.name;
    return tab && tab !== "wallet" ? `/${tab}` : "/";
  }
  const { path, allowsMissingIds } = routes[name] ?? {};
  if (path === "home") return "/";
  if (!path) return undefined;
  const given = path.map((id) => (params as Record<string, unknown> | undefined)?.[id]);
  const ids = given.map((id) => (typeof id === "string" ? id : undefined));
  const endsInGap = () => (allowsMissingIds ? ids.at(-1) === undefined : ids.includes(undefined));
  while (ids.length > 0 && endsInGap()) ids.pop();
  return `/${[name, ...ids].map((id = MISSING) => encodeURIComponent(id)).join("/")}`;
}

/** The path for a stack of screens, listed from the bottom up. */
export const urlPathOf = (shownRoutes: readonly ShownRoute[], routes: Routes = appRoutes): string =>
  shownRoutes.flatMap((shownRoute) => routePath(shownRoute, routes) ?? []).at(-1) ?? "/";

/** The screens that a path opens; only the home screen if the path is unknown or lacks a required ID. */
export function routesAt(urlPath: string, routes: Routes = appRoutes): RouteState[] {
  const [name = "", ...ids] = urlPath.split("/").map(decode).filter(Boolean);
  if (Object.hasOwn(TABS, name)) return [{ name: "home", params: { screen: name } }];
  const { path, allowsMissingIds } = (Object.hasOwn(routes, name) && routes[name]) || {};
  if (!path || path === "home" || ids.length > path.length) return [{ name: "home" }];
  if (ids.length < path.length && !allowsMissingIds) return [{ name: "home" }];
  const entries = ids
    .map((id, index) => [path[index], id])
    .filter(([, id]) => !allowsMissingIds || id !== MISSING);
  const params = Object.fromEntries(entries) as object;
  return [{ name: "home" }, { name, params }];
}

function decode(part: string): string {
  try {
    return decodeURIComponent(part);
  } catch {
    return "";
  }
}
