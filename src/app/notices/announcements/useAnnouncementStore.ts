/*
 * Remembers which announcements were dismissed on each network and keeps that across app starts.
 * Saved data in an older format goes through `migrateAnnouncementStore`, and `restore` passes the
 * entries through `validEntries` before they become state. The popup hook looks up a network's
 * list with `dismissedIn` and adds to it with `dismiss`.
 */
import { fieldsOf } from "@/base/validation/fieldsOf";
import { validEntries } from "@/base/collections/entriesByName";
import type { NetworkMode } from "@/base/config/networkModes";
import { createPersistedStore } from "@/base/storage/persistedStore";
import type { Announcement, Dismissal } from "./announcement";

type Dismissed = Record<NetworkMode, readonly Dismissal[]>;

type AnnouncementState = {
  /** By network mode, oldest first. */
  dismissed: Dismissed;
  dismiss: (networkMode: NetworkMode, id: Announcement["id"], frequency?: string) => void;
};

/**
 * Applies to each network separately. The 201st entry pushes out the oldest, whose announcement
 * can then show again if the relay still sends it.
 */
export const DISMISSED_ANNOUNCEMENT_CAP = 200;

export const NO_DISMISSED: readonly Dismissal[] = [];

/** A user-added network can have a name that every object has as a property, such as "constructor". */
export const dismissedIn = (dismissed: Dismissed, networkMode: NetworkMode): readonly Dismissal[] =>
  (Object.hasOwn(dismissed, networkMode) && dismissed[networkMode]) || NO_DISMISSED;

/** Older versions saved one list of IDs, then IDs by network mode, then one list of entries. */
export function migrateAnnouncementStore(persisted: unknown, version: number) {
  const state = fieldsOf(persisted);
  // A dismissal has to match the frequency too, so plain IDs are given "once". An announcement
  // with the same ID but another frequency will show again.
  const asEntries = (ids: unknown) =>
    Array.isArray(ids) ? ids.map((id) => ({ id, frequency: "once" })) : [];

  if (version >= 3) return { dismissed: state.dismissed ?? {} };
  if (Array.isArray(state.dismissed)) return { dismissed: { MAIN_NET: state.dismissed } };
  if (Array.isArray(state.dismissedIds)) {
    return { dismissed: { MAIN_NET: asEntries(state.dismissedIds) } };
  }
  const byMode = Object.entries(fieldsOf(state.dismissedIds));
  return { dismissed: Object.fromEntries(byMode.map(([mode, ids]) => [mode, asEntries(ids)])) };
}

export const useAnnouncementStore = createPersistedStore<
  AnnouncementState,
  Pick<AnnouncementState, "dismissed">
>(
  {
    name: "announcement-store",
    version: 3,
    saved: ({ dismissed }) => ({ dismissed }),
    migrate: migrateAnnouncementStore,
    restore: (saved) => ({ dismissed: validEntries(saved.dismissed) }),
  },
  (set) => ({
    dismissed: {},
    dismiss: (networkMode, id, frequency) =>
      set((state) => {
        const entries = dismissedIn(state.dismissed, networkMode);
        // Returning the same state means that a repeated dismissal neither notifies subscribers
        // nor makes the entry newer.
        if (entries.some((entry) => entry.id === id && entry.frequency === frequency)) return state;
        // Keeps one entry per ID. If 7 is saved as "once" and is now dismissed as "every_open",
        // the old entry goes and the new one joins the end, the side that the `slice` keeps.
        const others = entries.filter((entry) => entry.id !== id);
        const next = [...others, { id, frequency }].slice(-DISMISSED_ANNOUNCEMENT_CAP);
        return { dismissed: { ...state.dismissed, [networkMode]: next } };
      }),
  }),
);
