// The books of a deposit for the card service. It promises: before a deposit leaves the device there is a record of it,
// also after a crash, a request gets no second one while the first may arrive, and whatever becomes of one deposit
// changes the record of no other.
import { writeDown, type StoredEntry } from "@/base/storage/writeDown";
import type { PaymentRecorder } from "@/chain/payment/recorder";
import { i18n } from "@/i18n/i18n";
import { useBrelCardStore, type BrelFundingRecord } from "../client/useBrelCardStore";
import { depositsIn, isYoung } from "./fundingState";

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

const lastOf = (book: Book) => useBrelCardStore.getState()[book];

const write = (book: Book, record: BrelFundingRecord | undefined) => {
  const { setApplyFunding, setRemitFunding } = useBrelCardStore.getState();
  (book === "applyFunding" ? setApplyFunding : setRemitFunding)(record);
};

const inOne = ([last, ...earlier]: BrelFundingRecord[]): BrelFundingRecord | undefined =>
  last && (earlier.length > 0 ? { ...last, earlier } : last);

/** Without changes the deposit leaves the book. */
function change(book: Book, txid: string, changes?: Partial<BrelFundingRecord>): void {
  const deposits = depositsIn(lastOf(book));
  if (!deposits.some((deposit) => deposit.txid === txid)) return;
  const changed = changes
    ? deposits.map((deposit) => (deposit.txid === txid ? { ...deposit, ...changes } : deposit))
    : deposits.filter((deposit) => deposit.txid !== txid);
  write(book, inOne(changed));
}

export function fundingRecorder({
  book,
  intentId,
  accountAddress,
  subUnits,
  onSubmitted,
}: Deposit): PaymentRecorder {
  const { persist } = useBrelCardStore;
  return {
    save: async ({ txid }) => {
      const unavailable = () => new Error(i18n.t("miningBuy:recovery.unavailable"));
      if (!persist.hasLoaded()) throw unavailable();
      const at = Date.now();
      const before = depositsIn(lastOf(book));
      if (before.some((deposit) => deposit.intentId === intentId && isYoung(deposit, at))) {
        throw new Error(i18n.t("otherAssets:send.previousTransferPendingHint"));
      }
      const now = { intentId, subUnits: subUnits(), at, txid, accountAddress, isOpen: true };
      // The last one is the last again if this one is never sent.
      const kept = before.filter(({ isOpen }, index) => isOpen || index === 0);
      const entry: StoredEntry<BrelFundingRecord> = {
        read: () => lastOf(book),
        put: (record) => write(book, record),
      };
      try {
        await writeDown(persist, entry, inOne([now, ...kept]));
      } catch {
        throw unavailable();
      }
    },
    settle: async (txid, outcome) => {
      if (outcome === "never sent") change(book, txid);
      else change(book, txid, { at: Date.now(), isOpen: outcome === "unknown" || undefined });
      await persist.flush().catch(() => undefined);
      if (outcome === "submitted") onSubmitted?.();
    },
  };
}

/** The history shows a deposit whose outcome was open. */
export function closeFunding(book: Book, txid: string): void {
  change(book, txid, { isOpen: undefined });
}
