/*
 * Keeps and persists the accounts' wallets on the other chains and what is known about their
 * swaps. Actions build new objects along the changed path, so that `change` and the selectors can
 * detect a change by reference. Swap lists are held by account name and network mode, but metadata
 * and step durations by swap ID alone, so renaming or removing an account treats them differently.
 * Older saved state is migrated and read through `restore`, while `saved` decides what is written
 * and can leave out private keys. Hooks subscribe components; the plain functions read the state
 * once, when called.
 */
import { useShallow } from "zustand/react/shallow";
import { bn } from "@/base/amounts/decimal";
import {
  entryOf,
  mapEntries,
  validEntries,
  withEntryMoved,
  withoutEntry,
  type ByName,
} from "@/base/collections/entriesByName";
import {
  SUPPORTED_OTHER_ASSETS_ASSETS_OPTIONS,
  type OtherAssetsAssetId,
  type OtherAssetsNetwork,
} from "@/base/config/otherAssets";
import { createPersistedStore } from "@/base/storage/persistedStore";
import { stripOtherAssetsAccountSecrets } from "../secrets/persistFilters";
import {
  valueIn,
  withAccountMoved,
  withId,
  withoutAccount,
  withoutId,
  withValue,
  type ByAccountAndMode,
} from "./byAccountAndMode";
import type { OtherAssetsAccount, OtherAssetsNetworkWallet } from "./otherAssetsAccount";
import { migrateOtherAssetsStore } from "./storedOtherAssets";

/** How many active swaps are kept and shown per account and network mode. */
export const LOCAL_SWAP_ORDER_LIMIT = 5;

/** The IDs of Thorchain swaps start with this. */
export const THORCHAIN_SWAP_PREFIX = "thorchain:";

export type OtherAssetsSwapMetadata = {
  nvtIdentifier: string;
  nvtSymbol: string;
  /**
   * Names the swap's owner together with `networkMode`. `renameAccount` rewrites it, so that the
   * details follow the account to its new name.
   */
  accountName?: string;
  networkMode?: string;
  // Missing in swaps made by older versions.
  counterSymbol?: string;
  counterChain?: string;
  direction?: "buy_nvt" | "sell_nvt";
  /** Whether the fee for sending the token is paid in the token. */
  useNvtGas?: boolean;
};

/** How long each stage of a swap took, in ms. */
type SwapStepDurations = Record<number, number | undefined>;

/**
 * The part of the state that is persisted. Its fields are listed one by one in `EMPTY`, `saved`
 * and `restore`, so a new field has to be added to all three.
 */
type SavedOtherAssets = {
  /** By the name of the main-chain account. */
  accounts: ByName<OtherAssetsAccount>;
  /** Oldest first. */
  activeSwapIdsByAccount: ByAccountAndMode<readonly string[]>;
  /**
   * Swaps whose deposit a relay may already have. The wallet must only poll their status, and not sign another deposit.
   */
  gaslessPollOnlySwapIdsByAccount: ByAccountAndMode<readonly string[]>;
  lastCompletedSwapIdByAccount: ByAccountAndMode<string>;
  /**
   * Held by swap ID alone, like the durations below. Entries therefore outlast the swap's place in
   * the active list, and `removeAccount` leaves them as they are.
   */
  swapMetadataBySwapId: ByName<OtherAssetsSwapMetadata>;
  stepDurationsBySwapId: ByName<SwapStepDurations>;
};

type OtherAssetsActions = {
  /**
   * Replaces the whole entry. To keep stored balances, the caller merges the wallets first, as
   * `mergeOtherAssetsNetworks` does.
   */
  upsertAccount: (name: string, account: OtherAssetsAccount) => void;
  /** With a `networkMode`, removes only that mode's swaps, since the others belong to an account with the same name. */
  removeAccount: (name: string, networkMode?: string) => void;
  renameAccount: (name: string, newName: string, networkMode?: string) => void;
  /** `balance` is in base units. Does nothing if the account has no wallet on the network. */
  upsertAssetBalance: (
    name: string,
    network: OtherAssetsNetwork,
    assetId: OtherAssetsAssetId,
    balance: string,
  ) => void;
  addActiveSwapId: (name: string, networkMode: string, swapId: string) => void;
  removeActiveSwapId: (name: string, networkMode: string, swapId: string) => void;
  setGaslessSwapPollOnly: (
    name: string,
    networkMode: string,
    swapId: string,
    pollOnly: boolean,
  ) => void;
  /**
   * Without a `swapId`, clears the value. The two setters below also remove their entry when the
   * second argument is missing.
   */
  setLastCompletedSwapId: (name: string, networkMode: string, swapId?: string) => void;
  setSwapMetadata: (swapId: string, metadata?: OtherAssetsSwapMetadata) => void;
  setSwapStepDurations: (swapId: string, durations?: SwapStepDurations) => void;
  /** For a swap that the relay doesn't know. Removes everything saved about it, under any account. */
  forgetUnknownSwap: (swapId: string) => void;
};

const EMPTY: SavedOtherAssets = {
  accounts: {},
  activeSwapIdsByAccount: {},
  gaslessPollOnlySwapIdsByAccount: {},
  lastCompletedSwapIdByAccount: {},
  swapMetadataBySwapId: {},
  stepDurationsBySwapId: {},
};

/**
 * One shared array, so that reading an account without swaps gives the same reference each time.
 */
const NO_IDS: readonly string[] = [];

/**
 * Compares by content, since callers may pass a new object with the same numbers. `{ 1: 500 }` and
 * `{ 1: 500, 2: 900 }` already differ in their number of stages. Object keys are strings, hence
 * the `Number(stage)`.
 */
const isSameDurations = (a: SwapStepDurations | undefined, b: SwapStepDurations): boolean =>
  a !== undefined &&
  Object.keys(a).length === Object.keys(b).length &&
  Object.entries(b).every(([stage, duration]) => a[Number(stage)] === duration);

/**
 * If the list is full, the oldest Thorchain swap is dropped, or the oldest swap if there is none. Only Thorchain swaps
 * are added again when the relay reports them, so they must not push out the others.
 */
function withActiveSwap(ids: readonly string[] = NO_IDS, swapId: string): readonly string[] {
  // A swap that is already listed keeps its place, and the same array is returned so that nothing
  // counts as changed.
  if (ids.includes(swapId)) return ids;
  // Cutting to the last five first means that `next` has at most six IDs, even if older data
  // listed more, so dropping one is enough to get back to the limit.
  const next = [...ids.slice(-LOCAL_SWAP_ORDER_LIMIT), swapId];
  if (next.length <= LOCAL_SWAP_ORDER_LIMIT) return next;
  // With `thorchain:1, a, b, c, d` stored, adding `e` drops `thorchain:1` and leaves `a, b, c, d,
  // e`. With `a` to `e` stored, a new Thorchain swap is the only one found here, so it is itself
  // the one dropped and the stored list is returned unchanged.
  const dropped = next.find((id) => id.startsWith(THORCHAIN_SWAP_PREFIX)) ?? next[0];
  return dropped === swapId ? ids : next.filter((id) => id !== dropped);
}

/** Applies `change` to the values of all accounts and network modes. */
const withoutSwap = <T>(
  map: ByAccountAndMode<T>,
  change: (value: T | undefined) => T | undefined,
): ByAccountAndMode<T> =>
  Object.entries(map)
    .flatMap(([name, modes]) => Object.keys(modes).map((mode) => [name, mode] as const))
    .reduce((rest, [name, mode]) => withValue(rest, name, mode, change), map);

export const useOtherAssetsStore = createPersistedStore<
  SavedOtherAssets & OtherAssetsActions,
  SavedOtherAssets
>(
  {
    name: "other-assets-store",
    version: 3,
    migrate: migrateOtherAssetsStore,
    // The state in memory keeps its private keys; only the saved copy is filtered. A wallet's key
    // is left out only if the wallet has an address and its record is in the vault. Otherwise the
    // saved copy may be the only one, and dropping the key would lose it.
    saved: (state) => ({
      accounts: mapEntries(state.accounts, stripOtherAssetsAccountSecrets),
      activeSwapIdsByAccount: state.activeSwapIdsByAccount,
      gaslessPollOnlySwapIdsByAccount: state.gaslessPollOnlySwapIdsByAccount,
      lastCompletedSwapIdByAccount: state.lastCompletedSwapIdByAccount,
      swapMetadataBySwapId: state.swapMetadataBySwapId,
      stepDurationsBySwapId: state.stepDurationsBySwapId,
    }),
    // Networks and assets are checked at their own levels too, because selectors index into both
    // without testing that they exist. A wallet that was saved without its key comes back without
    // it, and `isOtherAssetsSetupComplete` stays false until the key has been added again.
    restore: (saved) => ({
      accounts: mapEntries(validEntries<OtherAssetsAccount>(saved.accounts), (account) => ({
        ...account,
        networks: mapEntries(
          validEntries<OtherAssetsNetworkWallet>(account.networks),
          (wallet) => ({
            ...wallet,
            assets: validEntries(wallet.assets),
          }),
        ),
      })),
      activeSwapIdsByAccount: validEntries(saved.activeSwapIdsByAccount),
      gaslessPollOnlySwapIdsByAccount: validEntries(saved.gaslessPollOnlySwapIdsByAccount),
      lastCompletedSwapIdByAccount: validEntries(saved.lastCompletedSwapIdByAccount),
      swapMetadataBySwapId: validEntries(saved.swapMetadataBySwapId),
      stepDurationsBySwapId: validEntries(saved.stepDurationsBySwapId),
    }),
  },
  (set) => {
    /** If the value stays the same, subscribers aren't notified. */
    const change = <Field extends keyof SavedOtherAssets>(
      field: Field,
      next: (value: SavedOtherAssets[Field]) => SavedOtherAssets[Field],
    ) =>
      set((state) => {
        const value = next(state[field]);
        // Returning `state` itself is what tells zustand that nothing happened. The comparison is
        // by reference, so `next` must return its argument when there is nothing to change, and
        // must not edit it in place, or the change would go unnoticed.
        return value === state[field] ? state : { [field]: value };
      });

    return {
      ...EMPTY,
      upsertAccount: (name, account) =>
        change("accounts", (accounts) => ({ ...accounts, [name]: account })),

      removeAccount: (name, networkMode) =>
        set((state) => {
          // For an unknown name nothing is touched, not even swap lists stored under it.
          if (!entryOf(state.accounts, name)) return state;
          // One `set` for all four fields, so no subscriber sees swaps of an account that has
          // already gone.
          return {
            accounts: withoutEntry(state.accounts, name),
            activeSwapIdsByAccount: withoutAccount(state.activeSwapIdsByAccount, name, networkMode),
            gaslessPollOnlySwapIdsByAccount: withoutAccount(
              state.gaslessPollOnlySwapIdsByAccount,
              name,
              networkMode,
            ),
            lastCompletedSwapIdByAccount: withoutAccount(
              state.lastCompletedSwapIdByAccount,
              name,
              networkMode,
            ),
          };
        }),

      renameAccount: (name, newName, networkMode) =>
        set((state) => {
          // Without the first check, a rename to the same name would run the move with equal
          // source and target.
          if (name === newName || !entryOf(state.accounts, name)) return state;
          const moved = <T>(map: ByAccountAndMode<T>) =>
            withAccountMoved(map, name, newName, networkMode);
          // The lists and the owner named in the metadata move in the same update, so they can't
          // disagree in between. With `networkMode` set to `MAIN_NET`, details of a `TEST_NET_2`
          // swap keep the old name, as do details without a mode.
          return {
            accounts: withEntryMoved(state.accounts, name, newName),
            activeSwapIdsByAccount: moved(state.activeSwapIdsByAccount),
            gaslessPollOnlySwapIdsByAccount: moved(state.gaslessPollOnlySwapIdsByAccount),
            lastCompletedSwapIdByAccount: moved(state.lastCompletedSwapIdByAccount),
            swapMetadataBySwapId: mapEntries(state.swapMetadataBySwapId, (metadata) =>
              metadata.accountName === name &&
              (networkMode === undefined || metadata.networkMode === networkMode)
                ? { ...metadata, accountName: newName }
                : metadata,
            ),
          };
        }),

      upsertAssetBalance: (name, network, assetId, balance) =>
        change("accounts", (accounts) => {
          const account = entryOf(accounts, name);
          const wallet = account?.networks[network];
          const asset = SUPPORTED_OTHER_ASSETS_ASSETS_OPTIONS.find(({ id }) => id === assetId);
          // Returning the same `accounts` makes `change` skip the update, both for a missing
          // wallet and for an asset that isn't in the supported list.
          if (!wallet || !asset) return accounts;
          const { decimals, standard, symbol } = asset;
          // The order of the spreads matters. Values from the config only fill gaps, what is
          // stored for the asset overrides them, and the new balance comes last. An asset seen for
          // the first time thus gets its decimals, standard and symbol from the config.
          const assets = {
            ...wallet.assets,
            [assetId]: { decimals, standard, symbol, ...wallet.assets[assetId], balance },
          };
          const networks = { ...account.networks, [network]: { ...wallet, assets } };
          return { ...accounts, [name]: { ...account, networks } };
        }),

      addActiveSwapId: (name, networkMode, swapId) =>
        change("activeSwapIdsByAccount", (map) =>
          withValue(map, name, networkMode, (ids) => withActiveSwap(ids, swapId)),
        ),

      removeActiveSwapId: (name, networkMode, swapId) =>
        change("activeSwapIdsByAccount", (map) =>
          withValue(map, name, networkMode, (ids) => withoutId(ids, swapId)),
        ),

      setGaslessSwapPollOnly: (name, networkMode, swapId, pollOnly) =>
        change("gaslessPollOnlySwapIdsByAccount", (map) =>
          withValue(map, name, networkMode, (ids) =>
            pollOnly ? withId(ids, swapId) : withoutId(ids, swapId),
          ),
        ),

      // A falsy ID is passed on as undefined, the same value that `forgetUnknownSwap` uses to
      // clear a completed swap.
      setLastCompletedSwapId: (name, networkMode, swapId) =>
        change("lastCompletedSwapIdByAccount", (map) =>
          withValue(map, name, networkMode, () => swapId || undefined),
        ),

      setSwapMetadata: (swapId, metadata) =>
        change("swapMetadataBySwapId", (all) =>
          metadata ? { ...all, [swapId]: metadata } : withoutEntry(all, swapId),
        ),

      setSwapStepDurations: (swapId, durations) =>
        change("stepDurationsBySwapId", (all) => {
          if (!durations) return withoutEntry(all, swapId);
          // Equal durations return the same map, so reporting the same numbers repeatedly causes
          // no update.
          return isSameDurations(all[swapId], durations) ? all : { ...all, [swapId]: durations };
        }),

      // Takes no account, so `withoutSwap` goes through every account and mode in the three maps.
      // Metadata and durations need just one removal each.
      forgetUnknownSwap: (swapId) =>
        set((state) => ({
          activeSwapIdsByAccount: withoutSwap(state.activeSwapIdsByAccount, (ids) =>
            withoutId(ids, swapId),
          ),
          gaslessPollOnlySwapIdsByAccount: withoutSwap(
            state.gaslessPollOnlySwapIdsByAccount,
            (ids) => withoutId(ids, swapId),
          ),
          lastCompletedSwapIdByAccount: withoutSwap(state.lastCompletedSwapIdByAccount, (id) =>
            id === swapId ? undefined : id,
          ),
          swapMetadataBySwapId: withoutEntry(state.swapMetadataBySwapId, swapId),
          stepDurationsBySwapId: withoutEntry(state.stepDurationsBySwapId, swapId),
        })),
    };
  },
);

/**
 * Hooks can't be called conditionally, so components pass on a missing name or ID and get the
 * empty result.
 */
type Name = string | null | undefined;

/** An account's current wallets, for code outside components. */
export const otherAssetsAccountOf = (name: Name): OtherAssetsAccount | undefined =>
  entryOf(useOtherAssetsStore.getState().accounts, name);

/**
 * `useShallow` compares the account's own fields, so a new account object with the same `networks`
 * reference causes no render, while a changed balance does.
 */
export const useOtherAssetsAccount = (name: Name): OtherAssetsAccount | undefined =>
  useOtherAssetsStore(useShallow((state) => entryOf(state.accounts, name)));

/** Data from older versions may list more swaps than are shown. */
export const useActiveSwapIds = (name: Name, networkMode: string): readonly string[] =>
  useOtherAssetsStore(
    useShallow((state) => {
      const ids = valueIn(state.activeSwapIdsByAccount, name, networkMode) ?? NO_IDS;
      // Keeps the newest, which are at the end: of seven IDs, the last five. `slice` makes a new
      // array on each run, and `useShallow` compares the elements so that a mere copy isn't taken
      // for a change.
      return ids.length > LOCAL_SWAP_ORDER_LIMIT ? ids.slice(-LOCAL_SWAP_ORDER_LIMIT) : ids;
    }),
  );

/**
 * Searches the whole stored list, so a swap from older data counts as active even if
 * `useActiveSwapIds` cuts it off.
 */
export const isActiveSwap = (name: string, networkMode: string, swapId: string): boolean =>
  !!valueIn(useOtherAssetsStore.getState().activeSwapIdsByAccount, name, networkMode)?.includes(
    swapId,
  );

export const isGaslessSwapPollOnly = (
  name: string,
  networkMode: string,
  swapId: string,
): boolean => {
  // Reads the state at the time of the call. Code that is about to sign a deposit should ask here,
  // since a value from an earlier render may be out of date.
  const { gaslessPollOnlySwapIdsByAccount: marked } = useOtherAssetsStore.getState();
  return !!valueIn(marked, name, networkMode)?.includes(swapId);
};

/**
 * Selects a boolean, so the component renders again only when the answer for this swap flips.
 */
export const useGaslessSwapPollOnly = (name: Name, networkMode: string, swapId: Name): boolean =>
  useOtherAssetsStore(
    (state) =>
      !!swapId &&
      !!valueIn(state.gaslessPollOnlySwapIdsByAccount, name, networkMode)?.includes(swapId),
  );

export const useLastCompletedSwapId = (name: Name, networkMode: string): string | undefined =>
  useOtherAssetsStore((state) => valueIn(state.lastCompletedSwapIdByAccount, name, networkMode));

export const useSwapMetadata = (swapId: Name): OtherAssetsSwapMetadata | undefined =>
  useOtherAssetsStore(useShallow((state) => entryOf(state.swapMetadataBySwapId, swapId)));

export const useSwapStepDurations = (swapId: Name): SwapStepDurations | undefined =>
  useOtherAssetsStore(useShallow((state) => entryOf(state.stepDurationsBySwapId, swapId)));

/**
 * Returns the stored address without checking it against a network mode.
 * `getOtherAssetsNetworkAddress` is the one that does.
 */
export const useOtherAssetsAddress = (name: Name, network: OtherAssetsNetwork): string =>
  useOtherAssetsStore((state) => entryOf(state.accounts, name)?.networks[network]?.address ?? "");

/** In base units, or in coins if `formatted`. */
export const useOtherAssetsBalance = (
  name: Name,
  assetId: OtherAssetsAssetId,
  network: OtherAssetsNetwork,
  formatted = false,
): string =>
  useOtherAssetsStore((state) => {
    const asset = entryOf(state.accounts, name)?.networks[network]?.assets[assetId];
    const balance = asset?.balance ?? "0";
    // A balance of `"1500000"` with 6 decimals gives `"1.5"`. Without an asset the balance is
    // `"0"`, so the fallback of 6 doesn't affect the result. `toFixed` without an argument neither
    // rounds nor uses an exponent, which very small amounts could otherwise get.
    return formatted
      ? bn(balance)
          .shiftedBy(-(asset?.decimals ?? 6))
          .toFixed()
      : balance;
  });
