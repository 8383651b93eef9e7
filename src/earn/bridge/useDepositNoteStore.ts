// KELV payments to the bridge with an unknown outcome. An order with a note can't be paid again, even after a crash.
// Notes contain no keys.
import { nonEmptyText, listOf, record, text } from "@/base/validation/schemas";
import { createPersistedStore } from "@/base/storage/persistedStore";

export type DepositNote = {
  orderId: string;
  /** The payer's address on the Norvane chain. */
  payer: string;
  networkMode: string;
  /** Missing for legacy accounts, which learn the txid only from the node's response. */
  txid?: string;
  /** As sent to the node. */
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
