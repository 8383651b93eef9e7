// What a layer needs of those above it. `app/dependencies.ts` says before the first screen where the code of each lies;
// it is fetched when somebody asks for it.

/**
 * Whoever needs something names it, with its type:
 *
 *     declare module "@/base/dependencies/dependencies" {
 *       interface Dependencies { historyRows: FurtherHistoryRows }
 *     }
 */
export interface Dependencies {}

export type DependencyLoaders = { [Name in keyof Dependencies]: () => Promise<Dependencies[Name]> };

let loaders: Partial<DependencyLoaders> = {};

export const setDependencies = (given: Partial<DependencyLoaders>): void => {
  loaders = { ...loaders, ...given };
};

/** Rejects while the code can't be had: whoever pays asks before anything is signed. */
export async function fetchDependency<Name extends keyof Dependencies>(
  name: Name,
): Promise<Dependencies[Name]> {
  const load = loaders[name];
  if (!load) throw new Error(`Nobody answers for "${name}"`);
  return load();
}
