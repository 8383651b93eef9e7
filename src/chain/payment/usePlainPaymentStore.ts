// The transfers that belong to no order, each from before its send until the user has seen that it went through. It
// promises: whoever reloads or leaves while one is on its way, and pays the same again, doesn't pay twice unawares.
// It stands in nobody's way: a payment goes on when the device can't read or write.
import {
  filledText,
  flag,
  listOf,
  number,
  record,
  text,
  wholeListOf,
  type ReadBy,
} from "@/base/answers/readers";
import { withinTime } from "@/base/async/timeLimit";
import { createPersistedStore } from "@/base/storage/persistedStore";
import { areAddressesEqual } from "@/contacts/addressRules";
import type { AccountFollower } from "@/user/accounts/accountFollowers";
import type { PaymentBook } from "@/user/accounts/paymentBooks";
import type { PlainRecorder } from "./makeSignSend";

/** What makes two of them equal. */
const terms = {
  accountAddress: filledText,
  networkMode: filledText,
  /** A token's identifier, or "KELV". */
  asset: filledText,
  /** Amounts in sub-units. */
  recipients: wholeListOf(record({ recipient: filledText, amount: filledText }), 1),
  /** The bytes in hex. */
  memo: text,
};
const plainTransfer = record(terms);
const plainPayment = record(
  { ...terms, txid: filledText, signedTransactionData: filledText, signedAt: number },
  { fee: record({ subUnits: text, isInToken: flag }) },
);
export type PlainTransfer = ReadBy<typeof plainTransfer>;
type PlainPayment = ReadBy<typeof plainPayment>;

type Saved = { payments: PlainPayment[] };

/** By then it has arrived or never will, and the history tells. */
const KEPT_MS = 3_600_000;
/** A device that is slower than this is not waited for. */
const LONGEST_WAIT_MS = 3000;

const isFresh = ({ signedAt }: PlainPayment) => Date.now() - signedAt < KEPT_MS;

export const usePlainPaymentStore = createPersistedStore<Saved>(
  {
    name: "plain-payments",
    saved: ({ payments }) => ({ payments: payments.filter(isFresh) }),
    // A payment may have begun before the device could be read.
    restore: (saved): Saved => ({
      payments: [
        ...usePlainPaymentStore.getState().payments,
        ...(listOf(plainPayment)(saved.payments) ?? []),
      ],
    }),
    onLoaded: (loaded) => {
      if (!loaded?.payments.every(isFresh)) void change((payments) => payments);
    },
  },
  () => ({ payments: [] }),
);

async function change(of: (payments: PlainPayment[]) => PlainPayment[]): Promise<void> {
  const { setState, persist } = usePlainPaymentStore;
  setState(({ payments }) => ({ payments: of(payments.filter(isFresh)) }));
  const written = persist.whenLoaded().then(persist.flush);
  await withinTime(LONGEST_WAIT_MS, written, "the device doesn't answer").catch((error: unknown) =>
    console.warn("[payment] not written down:", String(error)),
  );
}

/** It was never sent, or the user has been shown what became of it. */
export const forgetPlainPayment = (txid: string): Promise<void> =>
  change((payments) => payments.filter((payment) => payment.txid !== txid));

const isEqual = (a: PlainTransfer, b: PlainTransfer): boolean =>
  (["accountAddress", "networkMode", "asset", "memo"] as const).every(
    (name) => a[name] === b[name],
  ) &&
  a.recipients.length === b.recipients.length &&
  a.recipients.every(({ recipient, amount }, at) => {
    const other = b.recipients[at]!;
    return amount === other.amount && areAddressesEqual(recipient, other.recipient, "KELV");
  });

export async function findPlainPayment(transfer: PlainTransfer): Promise<PlainPayment | undefined> {
  await usePlainPaymentStore.persist.whenLoaded(LONGEST_WAIT_MS);
  return usePlainPaymentStore
    .getState()
    .payments.find((payment) => isFresh(payment) && isEqual(payment, transfer));
}

export const plainRecorder = (transfer: PlainTransfer): PlainRecorder => ({
  save: ({ txid, signedTransactionData, fee }) => {
    const payment = { ...transfer, txid, signedTransactionData, fee, signedAt: Date.now() };
    return change((payments) => [payment, ...payments.filter((other) => other.txid !== txid)]);
  },
  settle: (txid, outcome) => (outcome === "never sent" ? forgetPlainPayment(txid) : undefined),
  findEarlier: () => findPlainPayment(transfer),
  forget: forgetPlainPayment,
});

export const plainPaymentsFollower: AccountFollower = {
  onDelete: ({ account: { shortAddress }, networkMode, secretsShared }) => {
    if (secretsShared) return;
    const isItsOwn = (payment: PlainPayment) =>
      payment.accountAddress === shortAddress && payment.networkMode === networkMode;
    return change((payments) => payments.filter((payment) => !isItsOwn(payment)));
  },
  warning: "Failed to forget the payments of a deleted account:",
};

export const plainPaymentBook: PaymentBook = {
  persist: usePlainPaymentStore.persist,
  copy: ({ networkMode, from, to }) =>
    usePlainPaymentStore.setState(({ payments }) => {
      const copies = payments
        .filter((payment) => payment.accountAddress === from && payment.networkMode === networkMode)
        .map((payment) => ({ ...payment, accountAddress: to }));
      const isRepeated = ({ txid, accountAddress }: PlainPayment) =>
        accountAddress === to && copies.some((copy) => copy.txid === txid);
      return { payments: [...copies, ...payments.filter((payment) => !isRepeated(payment))] };
    }),
};
