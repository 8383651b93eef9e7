// Which payment from the other-assets wallets an order has. It promises that an order is paid at most once: the note is
// on the device before the payment goes out, and holds back every other one until this one can never pay.
import { flag, record, text, type Infer } from "@/base/validation/schemas";
import { parseEntries, withoutEntry, type ByName } from "@/base/collections/entriesByName";
import { createPersistedStore } from "@/base/storage/persistedStore";
import { entryIn, saveEntry } from "@/base/storage/saveEntry";
import { TransferNotSavedError } from "@/otherassets/kept/keptTransfer";
import type { OrderPaymentName } from "@/otherassets/send/confirm/orderHandler";

/** An `OrderPaymentName`. Whatever is signed in the place of a kept transfer has the same key. */
const noteSchema = record(
  { network: text, address: text },
  {
    key: text,
    nonce: text,
    /** The relay has paid: nothing more is to come. */
    isPaid: flag,
  },
);
export type BuyPaymentNote = Infer<typeof noteSchema>;

type Notes = ByName<BuyPaymentNote>;
type State = {
  notes: Notes;
  /**
   * Ends when the note is on the device; rejects, with the notes as they were, when it can't be written or the order has
   * another payment.
   */
  write: (networkMode: string, orderId: string, note: BuyPaymentNote) => Promise<void>;
  /** Only while it is still this very note. */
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

/** Rejects while the notes can't be read: what they hold back might be paid. */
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
      // Two ways of paying may have been checked at the same time: the first to be written down is the one.
      if (before && (!isSamePayment(before, written) || (before.isPaid && !written.isPaid))) {
        throw new Error("The order has another payment");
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
