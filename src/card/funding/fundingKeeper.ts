// The books of a deposit for the card service. It promises: before a deposit leaves the device there is a record of it,
// also after a crash, and whatever becomes of one deposit changes the record of no other.
import { writeDown, type StoredEntry } from "@/base/storage/writeDown";
import type { PaymentKeeper } from "@/chain/payment/keeper";
import { i18n } from "@/i18n/i18n";
import { useBrelCardStore, type BrelFundingRecord } from "../client/useBrelCardStore";

type Book = "applyFunding" | "remitFunding";

type Deposit = {
  book: Book;
  intentId: string;
  /** The short address of the account that pays. */
  accountAddress: string | undefined;
  /** Of the token, asked for when the deposit is signed. */
  subUnits: () => string;
  /** The node has it. */
  onSubmitted?: () => unknown;
};

/** What stood in the book before each deposit of this run. */
const before = new Map<string, BrelFundingRecord | undefined>();

const write = (book: Book, record: BrelFundingRecord | undefined) => {
  const { setApplyFunding, setRemitFunding } = useBrelCardStore.getState();
  (book === "applyFunding" ? setApplyFunding : setRemitFunding)(record);
};

export function fundingKeeper({
  book,
  intentId,
  accountAddress,
  subUnits,
  onSubmitted,
}: Deposit): PaymentKeeper {
  const { persist } = useBrelCardStore;
  const recordOf = (txid: string) => {
    const record = useBrelCardStore.getState()[book];
    return record?.txid === txid ? record : undefined;
  };
  return {
    save: async ({ txid }) => {
      const unavailable = () => new Error(i18n.t("miningBuy:recovery.unavailable"));
      if (!persist.hasLoaded()) throw unavailable();
      const entry: StoredEntry<BrelFundingRecord> = {
        read: () => useBrelCardStore.getState()[book],
        put: (record) => write(book, record),
      };
      before.set(txid, entry.read());
      const now = { intentId, subUnits: subUnits(), at: Date.now(), txid, accountAddress };
      try {
        await writeDown(persist, entry, { ...now, isOpen: true });
      } catch {
        throw unavailable();
      }
    },
    settle: async (txid, outcome) => {
      const record = recordOf(txid);
      if (record) {
        if (outcome === "never sent") write(book, before.get(txid));
        else write(book, { ...record, at: Date.now(), isOpen: outcome === "unknown" || undefined });
        await persist.flush().catch(() => undefined);
      }
      if (outcome === "submitted") onSubmitted?.();
    },
  };
}

/** The history shows a deposit whose outcome was open. */
export function closeFunding(book: Book, txid: string): void {
  const record = useBrelCardStore.getState()[book];
  if (record?.txid === txid && record.isOpen) write(book, { ...record, isOpen: undefined });
}
