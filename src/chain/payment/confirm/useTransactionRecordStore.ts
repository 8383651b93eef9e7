import { listOf, number, record, text } from "@/base/validation/schemas";
import { createPersistedStore } from "@/base/storage/persistedStore";

type Sender = { shortAddress: string; networkMode: string };

/** `timestamp`: when the payment went through, in ms. */
export type TransactionRecord = Sender & { timestamp: number };

/** Address and amount (in sub-units) exactly as they were sent. */
export type RecentTransaction = TransactionRecord & { recipientAddress: string; amount: string };

type Saved = {
  latestRecord: TransactionRecord | null;
  /** Newest first. */
  recentTransactions: RecentTransaction[];
};

type Actions = {
  addTransactionRecord: (record: TransactionRecord) => void;
  addRecentTransaction: (payment: RecentTransaction) => void;
  getLatestRecordByAccount: (
    shortAddress: string,
    networkMode: string,
  ) => TransactionRecord | undefined;
  hasNewTransactionsSince: (shortAddress: string, networkMode: string, since: number) => boolean;
  getConsecutiveIdenticalCount: (
    shortAddress: string,
    networkMode: string,
    recipientAddress: string,
    amount: string,
  ) => number;
};

const MAX_RECENT = 50;
/** After this long, repeating a payment isn't considered a mistake. */
const DUPLICATE_WINDOW_MS = 300_000;

const recordFields = { shortAddress: text, networkMode: text, timestamp: number };
const latestSchema = record(recordFields);
const recentSchema = listOf(record({ ...recordFields, recipientAddress: text, amount: text }));

/** The latest payments in KELV from this device, used to warn users who may be repeating one by mistake. */
export const useTransactionRecordStore = createPersistedStore<Saved & Actions, Saved>(
  {
    name: "transaction-record-storage",
    saved: ({ latestRecord, recentTransactions }) => ({ latestRecord, recentTransactions }),
    // The store is read before every payment, so damaged data must not block payments.
    restore: (saved) => ({
      latestRecord: latestSchema(saved.latestRecord) ?? null,
      recentTransactions: recentSchema(saved.recentTransactions) ?? [],
    }),
  },
  (set, get) => ({
    latestRecord: null,
    recentTransactions: [],
    addTransactionRecord: (latestRecord) => set({ latestRecord }),
    addRecentTransaction: (payment) =>
      set(({ recentTransactions }) => ({
        recentTransactions: [payment, ...recentTransactions].slice(0, MAX_RECENT),
      })),

    getLatestRecordByAccount: (shortAddress, networkMode) => {
      const { latestRecord } = get();
      const isOwn =
        latestRecord?.shortAddress === shortAddress && latestRecord.networkMode === networkMode;
      return isOwn ? latestRecord : undefined;
    },
    hasNewTransactionsSince: (shortAddress, networkMode, since) => {
      const record = get().getLatestRecordByAccount(shortAddress, networkMode);
      return record !== undefined && record.timestamp > since;
    },

    getConsecutiveIdenticalCount: (shortAddress, networkMode, recipientAddress, amount) => {
      const oldest = Date.now() - DUPLICATE_WINDOW_MS;
      const own = get().recentTransactions.filter(
        (payment) => payment.shortAddress === shortAddress && payment.networkMode === networkMode,
      );
      const other = own.findIndex(
        (payment) =>
          payment.timestamp < oldest ||
          payment.recipientAddress !== recipientAddress ||
          payment.amount !== amount,
      );
      return other < 0 ? own.length : other;
    },
  }),
);
