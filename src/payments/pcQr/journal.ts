// The journal of QR orders. A shop's page shows such an order on a computer, as a QR code for the phone to scan. The
// journal makes sure that the order is paid at most once: the transaction's ID is saved before the transaction goes to
// the node, and from then on nothing unlocks the order. A journal that can't be read is neither repaired nor replaced,
// and no QR order can be paid until it's readable again. The merchant's token is kept separately, in the device's
// secure store.
import { create } from "zustand";
import { mapOf } from "@/base/validation/schemas";
import { fieldsOf } from "@/base/validation/fieldsOf";
import { createSerialQueue } from "@/base/async/serialQueue";
import { sha256Hex } from "@/base/encoding/sha256Hex";
import { storage as appStorage } from "@/base/storage/storage";
import { PRINTABLE } from "@/contacts/scanning/paymentLink";
import type { KeyValueStore } from "@/platform/keyValueStore/types";
import { secureStore } from "@/platform/secureStore";
import {
  isQuoteExpired,
  isPcQrPaymentLocked,
  isSameQuote,
  pcQrPaymentKey,
  pcQrRecordSchema,
  pcQrTxidSchema,
  type PcQrFeeSelection,
  type PcQrNotification,
  type PcQrOutcome,
  type PcQrPaymentRecord,
} from "./record";

export const PC_QR_JOURNAL_KEY = "pc-qr-payment-journal-v1";

type Code =
  | "SCAN_STORAGE_UNAVAILABLE"
  | "SCAN_ALREADY_SUBMITTED"
  | "SCAN_ORDER_CHANGED"
  | "SCAN_ORDER_EXPIRED";

/** For the calling code. Users see other messages. */
export class JournalError extends Error {
  override readonly name = "JournalError";

  constructor(readonly code: Code) {
    super(code);
  }
}
const throwJournalError = (code: Code): never => {
  throw new JournalError(code);
};

type Records = Record<string, PcQrPaymentRecord>;
type JournalState = {
  /** The journal has been read, and every change since then has been saved. */
  hydrated: boolean;
  hydrationError: boolean;
  records: Records;
};

const VERSION = 1;

function parseJournal(value: unknown): Records | undefined {
  const { version, records: saved } = fieldsOf(value);
  const records = mapOf(pcQrRecordSchema)(saved) as Records | undefined;
  const isIntact =
    version === VERSION &&
    records &&
    Object.keys(fieldsOf(saved)).every(
      (key) => records[key] && pcQrPaymentKey(records[key]) === key,
    );
  return isIntact ? records : undefined;
}

/** Each session of an order has its own entry in the secure store. */
const secureKeyOf = (payment: PcQrPaymentRecord): string =>
  `pc-qr.${sha256Hex(JSON.stringify([pcQrPaymentKey(payment), payment.session.sessionId]))}`;

const isToken = (text: unknown): text is string => typeof text === "string" && PRINTABLE.test(text);
const always = () => true;

const isAtSameMerchant = (one: PcQrPaymentRecord, other: PcQrPaymentRecord): boolean =>
  one.context.networkMode === other.context.networkMode &&
  one.session.merchantOrigin === other.session.merchantOrigin;

/** An order that's locked for one account is locked for all of them. */
const isOrderLocked = (records: Records, payment: PcQrPaymentRecord): boolean =>
  Object.values(records).some(
    (other) =>
      isPcQrPaymentLocked(other) &&
      isAtSameMerchant(other, payment) &&
      (other.snapshot.orderId === payment.snapshot.orderId ||
        other.snapshot.paymentId === payment.snapshot.paymentId),
  );

export function createPcQrPaymentStore(
  storage: Pick<KeyValueStore, "getItem" | "setItem"> = appStorage,
) {
  const useStore = create<JournalState>()(() => ({
    hydrated: false,
    hydrationError: false,
    records: {},
  }));
  const inTurn = createSerialQueue();
  /**
   * Transaction IDs of payments begun since the app started. These payments record their own outcome. For those that a
   * restart interrupted, the notification queue does it.
   */
  const begun = new Set<string>();

  const fail = (): never => {
    useStore.setState({ hydrated: false, hydrationError: true });
    return throwJournalError("SCAN_STORAGE_UNAVAILABLE");
  };
  const recordsOf = (): Records => {
    const { hydrated, records } = useStore.getState();
    return hydrated ? records : throwJournalError("SCAN_STORAGE_UNAVAILABLE");
  };

  const write = async (key: string, payment: PcQrPaymentRecord) => {
    const journal = { version: VERSION, records: { ...recordsOf(), [key]: payment } };
    const records = parseJournal(journal);
    if (!records) return fail();
    try {
      await storage.setItem(PC_QR_JOURNAL_KEY, JSON.stringify({ version: VERSION, records }));
    } catch {
      return fail();
    }
    useStore.setState({ records });
  };

  const hydrate = async () => {
    if (useStore.getState().hydrated) return;
    let records: Records | undefined;
    try {
      const text = await storage.getItem(PC_QR_JOURNAL_KEY);
      records = text === null ? {} : parseJournal(JSON.parse(text));
    } catch {
      // Treated like a journal with invalid content.
    }
    if (!records) fail();
    else useStore.setState({ records, hydrated: true, hydrationError: false });
  };

  const remember = async (
    found: PcQrPaymentRecord,
    notificationToken: string,
    isCurrent: () => boolean = always,
  ) => {
    const records = recordsOf();
    if (!isCurrent() || !isToken(notificationToken)) throwJournalError("SCAN_STORAGE_UNAVAILABLE");
    const payment = pcQrRecordSchema(found);
    if (!payment) throw new Error("Invalid scan payment record");
    const key = pcQrPaymentKey(payment);
    const existing = records[key];
    const ofSession = Object.keys(records).find((other) => {
      const { session, context } = records[other]!;
      return (
        session.sessionId === payment.session.sessionId &&
        isAtSameMerchant(records[other]!, payment) &&
        context.accountAddress === payment.context.accountAddress
      );
    });
    if (isOrderLocked(records, payment) || (ofSession !== undefined && ofSession !== key)) {
      throwJournalError("SCAN_ALREADY_SUBMITTED");
    }
    const hasChanged =
      existing?.session.sessionId === payment.session.sessionId &&
      (existing.snapshot.paymentId !== payment.snapshot.paymentId ||
        !isSameQuote(existing.snapshot.quote, payment.snapshot.quote));
    if (hasChanged) throwJournalError("SCAN_ORDER_CHANGED");
    try {
      await secureStore.setItem(secureKeyOf(payment), notificationToken);
    } catch {
      throwJournalError("SCAN_STORAGE_UNAVAILABLE");
    }
    if (!isCurrent()) throwJournalError("SCAN_ORDER_CHANGED");
    await write(key, { ...payment, createdAt: existing?.createdAt ?? payment.createdAt });
  };

  const beginBroadcast = async (
    key: string,
    txid: string,
    isCurrent: () => boolean = always,
    feeSelection?: PcQrFeeSelection,
  ) => {
    const records = recordsOf();
    const payment = records[key];
    if (!payment || !pcQrTxidSchema(txid)) return throwJournalError("SCAN_STORAGE_UNAVAILABLE");
    if (isOrderLocked(records, payment)) throwJournalError("SCAN_ALREADY_SUBMITTED");
    if (payment.stage !== "prepared" || isQuoteExpired(payment))
      throwJournalError("SCAN_ORDER_EXPIRED");
    // Without the token, the merchant couldn't be notified.
    if (!(await secureStore.getItem(secureKeyOf(payment))))
      throwJournalError("SCAN_STORAGE_UNAVAILABLE");
    if (!isCurrent()) throwJournalError("SCAN_ORDER_CHANGED");
    if (isQuoteExpired(payment)) throwJournalError("SCAN_ORDER_EXPIRED");
    begun.add(txid);
    await write(key, {
      ...payment,
      txid,
      stage: "sending",
      ...(feeSelection && { feeSelection }),
      updatedAt: Date.now(),
    });
  };

  const recordOutcome = async (key: string, txid: string, outcome: PcQrOutcome) => {
    const payment = recordsOf()[key];
    const hasBegun = payment?.stage === "sending" || payment?.stage === "submitted";
    if (!payment || payment.txid !== txid || !hasBegun)
      return throwJournalError("SCAN_ORDER_CHANGED");
    if (payment.stage === "submitted" && outcome === "unknown") return;
    const { notification } = payment;
    await write(key, {
      ...payment,
      stage: outcome === "submitted" ? "submitted" : "sending",
      // If the outcome hasn't changed, the notice keeps its count of attempts.
      notification:
        notification?.outcome === outcome ? notification : { outcome, status: "pending" },
      updatedAt: Date.now(),
    });
  };

  const recordNotification = async (key: string, txid: string, notification: PcQrNotification) => {
    const payment = recordsOf()[key];
    const before = payment?.notification;
    const isOutdated = before?.outcome === "submitted" && notification.outcome !== "submitted";
    if (!payment || payment.txid !== txid || !before || isOutdated) {
      return throwJournalError("SCAN_ORDER_CHANGED");
    }
    if (before.status === "delivered" && notification.status !== "delivered") return;
    await write(key, {
      ...payment,
      notification,
      stage: notification.outcome === "submitted" ? "submitted" : payment.stage,
      updatedAt: Date.now(),
    });
  };

  const restore = async (key: string) => {
    const payment = recordsOf()[key];
    if (!payment) return throwJournalError("SCAN_STORAGE_UNAVAILABLE");
    const token = await secureStore.getItem(secureKeyOf(payment)).catch(() => null);
    if (!isToken(token)) return throwJournalError("SCAN_STORAGE_UNAVAILABLE");
    return { record: payment, notificationToken: token };
  };

  /**
   * Runs operations one at a time, in the order of the calls, so that nothing changes between an operation's checks and
   * its write.
   */
  const queued =
    <Args extends unknown[], T>(operation: (...args: Args) => Promise<T>) =>
    (...args: Args): Promise<T> =>
      inTurn(() => operation(...args));

  return Object.assign(useStore, {
    hydrate: queued(hydrate),
    /** Saves the merchant's order and token. */
    remember: queued(remember),
    /** Locks the order. Call this right before the signed transaction goes to the node. */
    beginBroadcast: queued(beginBroadcast),
    /** Saves the payment's outcome, and a notice for the merchant. */
    recordOutcome: queued(recordOutcome),
    markSubmitted: queued((key: string, txid: string) => recordOutcome(key, txid, "submitted")),
    recordNotification: queued(recordNotification),
    /** Returns the record with the merchant's token. */
    restore: queued(restore),
    hasBegun: (txid: string) => begun.has(txid),
  });
}

export const usePcQrPaymentStore = createPcQrPaymentStore();
