// Migrates what older versions of the app saved in "other-assets-store". Never change these steps and their values
// after a release.
type Saved = Record<string, unknown>;

/**
 * Brings saved state below version 3 into the shape that the store reads now, and returns state of
 * version 3 or higher, or that isn't an object, untouched. Swap IDs are first put under account
 * and network mode. Only then are the rebuilt lists used to look up the owner of each swap's
 * details, so the two steps can't change places. The number has to match the `version` given to
 * the store.
 */
const CURRENT_VERSION = 3;

/**
 * `Object(value)` turns null and undefined into an empty object, so missing fields give no entries
 * instead of throwing.
 */
const entriesOf = (value: unknown): [string, unknown][] => Object.entries(Object(value) as Saved);

const hasValue = (value: unknown): boolean => (Array.isArray(value) ? value.length > 0 : !!value);

/** Older versions saved an account's swaps as a single list or ID. They're moved to the account's network mode. */
function byNetworkMode(
  saved: unknown,
  accounts: Map<string, unknown>,
  isOldForm: (value: unknown) => boolean,
): Saved {
  const scoped = entriesOf(saved).flatMap(([name, value]): [string, unknown][] => {
    if (!isOldForm(value)) return value ? [[name, value]] : [];
    const { networkMode } = Object(accounts.get(name)) as { networkMode?: unknown };
    // An old list or ID moves only if the account's record names one of these two modes, which
    // then becomes the key. For an account A on `MAIN_NET`, `{ A: ["s1"] }` becomes `{ A: {
    // MAIN_NET: ["s1"] } }`. Otherwise the entry is dropped.
    const isBuiltIn = networkMode === "MAIN_NET" || networkMode === "TEST_NET_2";
    return isBuiltIn && hasValue(value) ? [[name, { [networkMode]: value }]] : [];
  });
  return Object.fromEntries(scoped);
}

/** Before version 3, a swap's details didn't include the account it belongs to. */
function withOwners(metadata: unknown, lists: Saved[], completed: Saved): Saved {
  const owners = new Map<string, { accountName: string; networkMode: string }>();
  const claim = (id: unknown, accountName: string, networkMode: string) => {
    // The first list to name a swap wins: active, then poll-only, then last completed.
    if (typeof id === "string" && !owners.has(id)) owners.set(id, { accountName, networkMode });
  };
  for (const list of [...lists, completed]) {
    for (const [accountName, modes] of entriesOf(list)) {
      for (const [networkMode, ids] of entriesOf(modes)) {
        if (Array.isArray(ids)) for (const id of ids) claim(id, accountName, networkMode);
        else if (["MAIN_NET", "TEST_NET_2"].includes(networkMode))
          claim(ids, accountName, networkMode);
      }
    }
  }
  const owned = entriesOf(metadata).map(([id, details]) => {
    const { accountName, networkMode } = Object(details) as Saved;
    // Details that lack either field get both from the lists, so that name and mode come from the
    // same place.
    const owner = accountName && networkMode ? undefined : owners.get(id);
    return [id, owner && details ? { ...(details as Saved), ...owner } : details];
  });
  return Object.fromEntries(owned) as Saved;
}

export function migrateOtherAssetsStore(saved: unknown, version: number): unknown {
  if (typeof saved !== "object" || saved === null || version >= CURRENT_VERSION) return saved;
  const { activeSwapIdByAccount, ...state } = saved as Saved;
  const accounts = new Map(entriesOf(state.accounts));
  const oneEach = entriesOf(activeSwapIdByAccount).flatMap(([name, id]) =>
    id ? [[name, [id]]] : [],
  );
  // Only version 0 turns the single ID into a list of one. A map of lists that is already there
  // takes precedence.
  const active =
    state.activeSwapIdsByAccount ?? (version === 0 ? Object.fromEntries(oneEach) : undefined);

  const activeSwapIdsByAccount = byNetworkMode(active, accounts, Array.isArray);
  const gaslessPollOnlySwapIdsByAccount = byNetworkMode(
    state.gaslessPollOnlySwapIdsByAccount,
    accounts,
    Array.isArray,
  );
  const lastCompletedSwapIdByAccount = byNetworkMode(
    state.lastCompletedSwapIdByAccount,
    accounts,
    (value) => typeof value === "string",
  );
  return {
    ...state,
    activeSwapIdsByAccount,
    gaslessPollOnlySwapIdsByAccount,
    lastCompletedSwapIdByAccount,
    swapMetadataBySwapId: withOwners(
      state.swapMetadataBySwapId,
      [activeSwapIdsByAccount, gaslessPollOnlySwapIdsByAccount],
      lastCompletedSwapIdByAccount,
    ),
  };
}
