// Which payment from the other-assets wallets belongs to an order. This keeps the wallet from paying an order twice:
// the note is saved before the payment is sent, and blocks the order's other payments until this one can never go
// through, or until the order no longer awaits payment.
import { flag, record, text, type Infer } from "@/base/validation/schemas";
import { parseEntries, withoutEntry, type ByName } from "@/base/collections/entriesByName";
import { createPersistedStore } from "@/base/storage/persistedStore";
import { entryIn, saveEntry } from "@/base/storage/saveEntry";
import { TransferNotSavedError } from "@/otherassets/kept/keptTransfer";
import type { OrderPaymentName } from "@/otherassets/send/confirm/orderHandler";

/**
 * An `OrderPaymentName`. If a kept transfer is replaced, the new one has the same key, so it counts as the same
 * payment.
 */
const noteSchema = record(
  { network: text, address: text },
  {
    key: text,
    nonce: text,
    /** The relay has made the payment, so no other one may follow. */
    isPaid: flag,
  },
);
export type BuyPaymentNote = Infer<typeof noteSchema>;

type Notes = ByName<BuyPaymentNote>;
type State = {
  notes: Notes;
  /**
   * Resolves once the note is saved. If it can't be saved, or the order already has another payment, this rejects and
   * the notes don't change.
   */
  write: (networkMode: string, orderId: string, note: BuyPaymentNote) => Promise<void>;
  /** Does nothing if another note has replaced this one. */
  remove: (networkMode: string, orderId: string, note: BuyPaymentNote) => void;
};

export const buyNoteKey = (networkMode: string, orderId: string | number): string =>
  JSON.stringify([networkMode, String(orderId)]);

export const isSamePayment = (one: OrderPaymentName, other: OrderPaymentName): boolean =>
  one.network === other.network &&
  one.address.toLowerCase() === other.address.toLowerCase() &&
  one.key === other.key &&
  one.nonce === other.nonce;

const LOAD_TIMEOUT_MS = 5000;

/** Rejects if the notes can't be loaded, since any order may already have a payment. */
export async function loadBuyPaymentNotes(): Promise<void> {
  const isLoaded = await useBuyPaymentNoteStore.persist.whenLoaded(LOAD_TIMEOUT_MS);
  if (!isLoaded) throw new TransferNotSavedError();
}

export const useBuyPaymentNoteStore = createPersistedStore<State, Pick<State, "notes">>(
  {
    name: "buy-payment-notes",
    version: 1,
    saved: ({ notes }) => ({ notes }),
    restore: ({ notes }) => ({ notes: parseEntries(notes, noteSchema) }),
  },
  (set, get) => ({
    notes: {},
    write: async (networkMode, orderId, written) => {
      await loadBuyPaymentNotes();
      const entry = entryIn(useBuyPaymentNoteStore, "notes", buyNoteKey(networkMode, orderId));
      const before = entry.read();
      // Two payments may have passed their checks at the same time. Only the one that's noted first may be sent.
      if (before && (!isSamePayment(before, written) || (before.isPaid && !written.isPaid))) {
        throw new Error("This order already has a payment. Check the order before you pay again.");
      }
      try {
        await saveEntry(useBuyPaymentNoteStore.persist, entry, written);
      } catch (error) {
        throw new TransferNotSavedError(error);
      }
    },
    remove: (networkMode, orderId, removed) => {
      const key = buyNoteKey(networkMode, orderId);
      if (get().notes[key] === removed) set(({ notes }) => ({ notes: withoutEntry(notes, key) }));
    },
  }),
);

export const buyPaymentNoteOf = (
  networkMode: string,
  orderId: string | number,
): BuyPaymentNote | undefined =>
  useBuyPaymentNoteStore.getState().notes[buyNoteKey(networkMode, orderId)];
