import { listOf, mapOf, text } from "@/base/validation/schemas";
import { fieldsOf } from "@/base/validation/fieldsOf";
import { createPersistedStore } from "@/base/storage/persistedStore";

const MAX_IDS = 500;

type State = {
  /** By email address in lowercase. The IDs are in the order in which the messages were read. */
  readIdsByEmail: Partial<Record<string, string[]>>;
  markRead: (email: string, ids: readonly string[]) => void;
  clearForEmail: (email: string) => void;
};

/** Which messages the user has read. This is kept when they sign out. */
export const useBrelInboxStore = createPersistedStore<State, Pick<State, "readIdsByEmail">>(
  {
    name: "brel-inbox-storage",
    saved: ({ readIdsByEmail }) => ({ readIdsByEmail }),
    restore: (saved) => ({
      readIdsByEmail: mapOf(listOf(text))(fieldsOf(saved).readIdsByEmail) ?? {},
    }),
  },
  (set) => ({
    readIdsByEmail: {},
    markRead: (email, ids) =>
      set(({ readIdsByEmail }) => {
        const name = email.toLowerCase();
        const read = [...new Set([...(readIdsByEmail[name] ?? []), ...ids])].slice(-MAX_IDS);
        return { readIdsByEmail: { ...readIdsByEmail, [name]: read } };
      }),
    clearForEmail: (email) =>
      set(({ readIdsByEmail }) => ({
        readIdsByEmail: { ...readIdsByEmail, [email.toLowerCase()]: undefined },
      })),
  }),
);
