import { record, text, type Infer } from "@/base/validation/schemas";
import { validEntries, withoutEntry, type ByName } from "@/base/collections/entriesByName";
import { createPersistedStore } from "@/base/storage/persistedStore";

const noteSchema = record({}, { txHash: text });
type Note = Infer<typeof noteSchema>;

type Notes = {
  notes: ByName<Note>;
  /** Resolves once the note is saved on the device, and rejects if it can't be. */
  write: (networkMode: string, swapId: string, txHash: string | undefined) => Promise<void>;
  remove: (networkMode: string, swapId: string) => void;
};

export const swapDepositKey = (networkMode: string, swapId: string): string =>
  JSON.stringify([networkMode, swapId]);

/**
 * Orders whose deposit was paid through the transfer relay. The saved request is removed once it has ended, so without
 * this note the order would look unpaid.
 */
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
