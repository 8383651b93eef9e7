import { record, text, type Infer } from "@/base/validation/schemas";
import { validEntries, withoutEntry, type ByName } from "@/base/collections/entriesByName";
import { createPersistedStore } from "@/base/storage/persistedStore";

const noteSchema = record({}, { txHash: text });
type Note = Infer<typeof noteSchema>;

type Notes = {
  notes: ByName<Note>;
  /** Ends when it is on the device; rejects when it can't be written. */
  write: (networkMode: string, swapId: string, txHash: string | undefined) => Promise<void>;
  remove: (networkMode: string, swapId: string) => void;
};

export const swapDepositKey = (networkMode: string, swapId: string): string =>
  JSON.stringify([networkMode, swapId]);

/** Orders whose deposit the transfer relay has made: it forgets its request once that has ended. */
export const useSwapDepositNoteStore = createPersistedStore<Notes, Pick<Notes, "notes">>(
  {
    name: "swap-deposit-notes",
    version: 1,
    saved: ({ notes }) => ({ notes }),
    restore: ({ notes }) => ({ notes: validEntries(notes) }),
  },
  (set) => ({
    notes: {},
    write: async (networkMode, swapId, txHash) => {
      const { persist } = useSwapDepositNoteStore;
      await persist.whenLoaded();
      const key = swapDepositKey(networkMode, swapId);
      set(({ notes }) => ({ notes: { ...notes, [key]: { txHash } } }));
      await persist.flush();
    },
    remove: (networkMode, swapId) =>
      set((state) => {
        const notes = withoutEntry(state.notes, swapDepositKey(networkMode, swapId));
        return notes === state.notes ? state : { notes };
      }),
  }),
);
