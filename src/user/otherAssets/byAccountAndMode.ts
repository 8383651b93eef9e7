// Values stored by account and network mode, mostly swap IDs. If nothing changes, these functions return the same map.
// Accounts and modes without a value are removed.
import {
  entryOf,
  withEntryMoved,
  withoutEntry,
  type ByName,
} from "@/base/collections/entriesByName";

export type ByAccountAndMode<T> = ByName<ByName<T>>;

export const valueIn = <T>(
  map: ByAccountAndMode<T>,
  name: string | null | undefined,
  networkMode: string,
): T | undefined => entryOf(entryOf(map, name) ?? {}, networkMode);

export function withValue<T>(
  map: ByAccountAndMode<T>,
  name: string,
  networkMode: string,
  change: (value: T | undefined) => T | undefined,
): ByAccountAndMode<T> {
  const modes = entryOf(map, name) ?? {};
  const value = entryOf(modes, networkMode);
  const next = change(value);
  if (next === value) return map;
  const nextModes =
    next === undefined ? withoutEntry(modes, networkMode) : { ...modes, [networkMode]: next };
  return Object.keys(nextModes).length > 0
    ? { ...map, [name]: nextModes }
    : withoutEntry(map, name);
}

/** With a `networkMode`, removes only that mode's value, since the others belong to an account with the same name. */
export const withoutAccount = <T>(
  map: ByAccountAndMode<T>,
  name: string,
  networkMode?: string,
): ByAccountAndMode<T> =>
  networkMode === undefined
    ? withoutEntry(map, name)
    : withValue(map, name, networkMode, () => undefined);

export function withAccountMoved<T>(
  map: ByAccountAndMode<T>,
  name: string,
  newName: string,
  networkMode?: string,
): ByAccountAndMode<T> {
  if (networkMode === undefined) return withEntryMoved(map, name, newName);
  const value = valueIn(map, name, networkMode);
  if (value === undefined) return map;
  return withValue(withoutAccount(map, name, networkMode), newName, networkMode, () => value);
}

/** Adds an ID unless it's already listed. If the list gets longer than `maxLength`, the oldest IDs are dropped. */
export const withId = (ids: readonly string[] = [], id: string, maxLength = Infinity) =>
  ids.includes(id) ? ids : [...ids, id].slice(-maxLength);

export function withoutId(ids: readonly string[] | undefined, id: string) {
  if (!ids?.includes(id)) return ids;
  const rest = ids.filter((other) => other !== id);
  return rest.length > 0 ? rest : undefined;
}
