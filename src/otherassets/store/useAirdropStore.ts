import { validEntries, withEntryMoved, withoutEntry } from "@/base/collections/entriesByName";
import { createPersistedStore } from "@/base/storage/persistedStore";
import {
  valueIn,
  withId,
  withoutId,
  withValue,
  type ByAccountAndMode,
} from "@/user/otherAssets/byAccountAndMode";

const MAX_PENDING = 20;
const MAX_SHOWN = 100;

type Pending = ByAccountAndMode<readonly string[]>;

type AirdropState = {
  /** Swaps that may still result in an airdrop, oldest first. */
  pendingSwapIdsByAccount: Pending;
  /** For all accounts, oldest first. */
  shownNotificationIds: readonly string[];
  addPendingSwapId: (name: string, networkMode: string, swapId: string) => void;
  removePendingSwapId: (name: string, networkMode: string, swapId: string) => void;
  markNotificationShown: (id: string) => void;
  renameAccount: (name: string, newName: string) => void;
  removeAccount: (name: string) => void;
};

type SavedAirdrops = Pick<AirdropState, "pendingSwapIdsByAccount" | "shownNotificationIds">;

const NONE: readonly string[] = [];

export const useAirdropStore = createPersistedStore<AirdropState, SavedAirdrops>(
  {
    name: "airdrop-store",
    version: 2,
    saved: ({ pendingSwapIdsByAccount, shownNotificationIds }) => ({
      pendingSwapIdsByAccount,
      shownNotificationIds,
    }),
    // Before version 2, pending swaps weren't saved by network mode.
    migrate: (saved, version) =>
      version < 2 ? { ...Object(saved), pendingSwapIdsByAccount: {} } : saved,
    restore: (saved) => ({
      pendingSwapIdsByAccount: validEntries(saved.pendingSwapIdsByAccount),
      shownNotificationIds: saved.shownNotificationIds ?? NONE,
    }),
  },
  (set) => {
    const change = (next: (pending: Pending) => Pending) =>
      set((state) => {
        const pendingSwapIdsByAccount = next(state.pendingSwapIdsByAccount);
        return pendingSwapIdsByAccount === state.pendingSwapIdsByAccount
          ? state
          : { pendingSwapIdsByAccount };
      });
    return {
      pendingSwapIdsByAccount: {},
      shownNotificationIds: NONE,
      addPendingSwapId: (name, networkMode, swapId) =>
        change((pending) =>
          withValue(pending, name, networkMode, (ids) => withId(ids, swapId, MAX_PENDING)),
        ),
      removePendingSwapId: (name, networkMode, swapId) =>
        change((pending) => withValue(pending, name, networkMode, (ids) => withoutId(ids, swapId))),
      markNotificationShown: (id) =>
        set((state) => {
          const shownNotificationIds = id
            ? withId(state.shownNotificationIds, id, MAX_SHOWN)
            : state.shownNotificationIds;
          return shownNotificationIds === state.shownNotificationIds
            ? state
            : { shownNotificationIds };
        }),
      renameAccount: (name, newName) => change((all) => withEntryMoved(all, name, newName)),
      removeAccount: (name) => change((all) => withoutEntry(all, name)),
    };
  },
);

export const useAirdropPendingSwapIds = (name: string | null | undefined, networkMode: string) =>
  useAirdropStore((state) => valueIn(state.pendingSwapIdsByAccount, name, networkMode) ?? NONE);
