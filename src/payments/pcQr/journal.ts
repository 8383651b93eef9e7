// The journal of the orders that a shop's computer page shows as a code. It promises that such an order is paid at most
// once: the transaction's id is on the device before the transaction goes to the node, and from then on nothing unlocks
// the order. A journal that can't be read is neither repaired nor begun anew; until it can, no such order is paid. The
// merchant's token lies apart from it, in the device's secure store.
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

/** What the journal says to the code that uses it; users read other words. */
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
  /** The journal has been read, and all that has been written since is on the device. */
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

/** Each session of an order has an entry of its own. */
const secureKeyOf = (payment: PcQrPaymentRecord): string =>
  `pc-qr.${sha256Hex(JSON.stringify([pcQrPaymentKey(payment), payment.session.sessionId]))}`;

const isToken = (text: unknown): text is string => typeof text === "string" && PRINTABLE.test(text);
const always = () => true;

const isAtSameMerchant = (one: PcQrPaymentRecord, other: PcQrPaymentRecord): boolean =>
  one.context.networkMode === other.context.networkMode &&
  one.session.merchantOrigin === other.session.merchantOrigin;

/** Whichever account has paid. */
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
  /** Payments of this process: what has become of them it will hear. */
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
      // As bad as one that can't be understood.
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
    // Without it the merchant could not be told.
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
      // One that reports the same goes on with its attempts.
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

  /** One at a time, in the order of the calls: between the checks of each and its write nothing else changes. */
  const queued =
    <Args extends unknown[], T>(operation: (...args: Args) => Promise<T>) =>
    (...args: Args): Promise<T> =>
      inTurn(() => operation(...args));

  return Object.assign(useStore, {
    hydrate: queued(hydrate),
    /** Writes down what the merchant says of an order, and keeps his token. */
    remember: queued(remember),
    /** Locks the order: right after it the signed transaction goes to the node. */
    beginBroadcast: queued(beginBroadcast),
    /** What became of it; the merchant is to be told. */
    recordOutcome: queued(recordOutcome),
    markSubmitted: queued((key: string, txid: string) => recordOutcome(key, txid, "submitted")),
    recordNotification: queued(recordNotification),
    /** With the merchant's token. */
    restore: queued(restore),
    hasBegun: (txid: string) => begun.has(txid),
  });
}

export const usePcQrPaymentStore = createPcQrPaymentStore();
