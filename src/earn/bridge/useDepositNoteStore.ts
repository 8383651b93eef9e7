// Payments in KELV to the bridge whose outcome is not known yet. An order with a note is not paid again, also after a
// crash. A note holds no key.
import { nonEmptyText, listOf, record, text } from "@/base/validation/schemas";
import { createPersistedStore } from "@/base/storage/persistedStore";

export type DepositNote = {
  orderId: string;
  /** Who pays, on the main chain. */
  payer: string;
  networkMode: string;
  /** Missing for a legacy account: its node names a payment only when it is made. */
  txid?: string;
  /** As they are sent. */
  signedTransactionData?: string;
};
type State = {
  notes: DepositNote[];
  save: (note: DepositNote) => void;
  drop: (orderId: string) => void;
};

const notesSchema = listOf(
  record(
    { orderId: nonEmptyText, payer: text, networkMode: text },
    { txid: nonEmptyText, signedTransactionData: nonEmptyText },
  ),
);

export const useDepositNoteStore = createPersistedStore<State, Pick<State, "notes">>(
  {
    name: "bridge-deposit-notes",
    saved: ({ notes }) => ({ notes }),
    restore: ({ notes }) => ({ notes: notesSchema(notes) ?? [] }),
  },
  (set) => ({
    notes: [],
    save: (note) =>
      set(({ notes }) => ({
        notes: [...notes.filter(({ orderId }) => orderId !== note.orderId), note],
      })),
    drop: (gone) =>
      set(({ notes }) => ({ notes: notes.filter(({ orderId }) => orderId !== gone) })),
  }),
);
