// Lets a layer use code from the layers above it without importing them. `app/dependencies.ts` has a loader for each
// dependency, which runs only when the code is needed. The loaders are set before the first screen appears.

/**
 * Code that needs something from a higher layer declares its name and type:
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

/** Rejects if the code can't be loaded. Payments must call this before anything is signed. */
export async function fetchDependency<Name extends keyof Dependencies>(
  name: Name,
): Promise<Dependencies[Name]> {
  const load = loaders[name];
  if (!load) throw new Error(`No dependency called "${name}"`);
  return load();
}
