// Maps whose keys are names chosen by users. A user may pick "constructor", which a plain lookup would find in every
// object. If there's nothing to remove or rename, the same map is returned, so that no screen rerenders.
export type ByName<T> = Record<string, T>;

export const entryOf = <T>(entries: ByName<T>, name: string | null | undefined): T | undefined =>
  name && Object.hasOwn(entries, name) ? entries[name] : undefined;

export function withoutEntry<T>(entries: ByName<T>, name: string): ByName<T> {
  if (!Object.hasOwn(entries, name)) return entries;
  return Object.fromEntries(Object.entries(entries).filter(([key]) => key !== name));
}

/** Replaces any entry that already has the new name. */
export function withEntryMoved<T>(entries: ByName<T>, name: string, newName: string): ByName<T> {
  if (name === newName || !Object.hasOwn(entries, name)) return entries;
  return { ...withoutEntry(entries, name), [newName]: entries[name]! };
}

export const mapEntries = <T, R>(entries: ByName<T>, change: (entry: T) => R): ByName<R> =>
  Object.fromEntries(Object.entries(entries).map(([name, entry]) => [name, change(entry)]));

/** Keeps the valid entries of a saved map, so that a damaged one doesn't affect the others. */
export const validEntries = <T extends object>(saved: unknown): ByName<T> =>
  Object.fromEntries(
    Object.entries(Object(saved) as ByName<T>).filter(([, entry]) => Object(entry) === entry),
  );

/** Like `validEntries`, but rebuilds each entry with a schema. */
export const parseEntries = <T>(
  saved: unknown,
  schema: (value: unknown) => T | undefined,
): ByName<T> =>
  Object.fromEntries(
    Object.entries(Object(saved) as object)
      .map(([name, entry]) => [name, schema(entry)] as const)
      .filter((entry): entry is [string, T] => entry[1] !== undefined),
  );
