// Maps whose keys are names that users chose. "constructor" is such a name: plain look-ups would find what
// every object has. Where there is nothing to change the same map comes back, so that no screen is redrawn.
export type ByName<T> = Record<string, T>;

export const entryOf = <T>(entries: ByName<T>, name: string | null | undefined): T | undefined =>
  name && Object.hasOwn(entries, name) ? entries[name] : undefined;

export function withoutEntry<T>(entries: ByName<T>, name: string): ByName<T> {
  if (!Object.hasOwn(entries, name)) return entries;
  return Object.fromEntries(Object.entries(entries).filter(([key]) => key !== name));
}

/** Replaces what stands under the new name. */
export function withEntryMoved<T>(entries: ByName<T>, name: string, newName: string): ByName<T> {
  if (name === newName || !Object.hasOwn(entries, name)) return entries;
  return { ...withoutEntry(entries, name), [newName]: entries[name]! };
}

export const mapEntries = <T, R>(entries: ByName<T>, change: (entry: T) => R): ByName<R> =>
  Object.fromEntries(Object.entries(entries).map(([name, entry]) => [name, change(entry)]));

/** What is sound of a saved map: a damaged entry harms no neighbour. */
export const validEntries = <T extends object>(saved: unknown): ByName<T> =>
  Object.fromEntries(
    Object.entries(Object(saved) as ByName<T>).filter(([, entry]) => Object(entry) === entry),
  );

/** The same where each entry has a reader, which rebuilds it. */
export const parseEntries = <T>(
  saved: unknown,
  schema: (value: unknown) => T | undefined,
): ByName<T> =>
  Object.fromEntries(
    Object.entries(Object(saved) as object)
      .map(([name, entry]) => [name, schema(entry)] as const)
      .filter((entry): entry is [string, T] => entry[1] !== undefined),
  );
