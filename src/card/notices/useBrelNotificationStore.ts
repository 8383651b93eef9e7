/*
 * Remembers across restarts which codes each account was already notified about, in one capped
 * list per account.
 */
import { listOf, mapOf, text } from "@/base/validation/schemas";
import { fieldsOf } from "@/base/validation/fieldsOf";
import { createPersistedStore } from "@/base/storage/persistedStore";

const MAX_IDS = 500;

type Delivered = Partial<Record<string, string[]>>;
type State = {
  /** By account: the codes that the user was already notified about, oldest first. */
  delivered: Delivered;
  markDelivered: (accountKey: string, authId: string) => void;
};

export const useBrelNotificationStore = createPersistedStore<State, Pick<State, "delivered">>(
  {
    name: "brel-card-notifications",
    saved: ({ delivered }) => ({ delivered }),
    // Falls back to an empty record if the saved value yields no map of string lists.
    restore: (saved) => ({
      delivered: mapOf(listOf(text))(fieldsOf(saved).delivered) ?? {},
    }),
  },
  (set) => ({
    delivered: {},
    markDelivered: (accountKey, authId) =>
      set(({ delivered }) => {
        const known = delivered[accountKey] ?? [];
        // A known code keeps its place, so repeating it doesn't protect it from being cut off.
        if (known.includes(authId)) return {};
        // With 500 codes stored, adding one drops the oldest, which would then count as new again.
        return { delivered: { ...delivered, [accountKey]: [...known, authId].slice(-MAX_IDS) } };
      }),
  }),
);
