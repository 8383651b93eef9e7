// What a room needs of those above it. `app/joins.ts` says before the first screen where the code of each lies; it is
// fetched when somebody asks for it.

/**
 * Whoever needs something names it, with its type:
 *
 *     declare module "@/base/joins/joins" {
 *       interface Joins { historyRows: FurtherHistoryRows }
 *     }
 */
export interface Joins {}

export type JoinLoaders = { [Name in keyof Joins]: () => Promise<Joins[Name]> };

let loaders: Partial<JoinLoaders> = {};

export const setJoins = (given: Partial<JoinLoaders>): void => {
  loaders = { ...loaders, ...given };
};

/** Rejects while the code can't be had: whoever pays asks before anything is signed. */
export async function fetchJoin<Name extends keyof Joins>(name: Name): Promise<Joins[Name]> {
  const load = loaders[name];
  if (!load) throw new Error(`Nobody answers for "${name}"`);
  return load();
}
