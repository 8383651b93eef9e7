// The transfers that belong to no order, each from before its send until the user has seen that it went through. It
// promises: whoever reloads or leaves while one is on its way, and pays the same again, doesn't pay twice unawares.
// It stands in nobody's way: a payment goes on when the device can't read or write.
import {
  nonEmptyText,
  flag,
  listOf,
  number,
  record,
  text,
  strictListOf,
  type Infer,
} from "@/base/validation/schemas";
import { withTimeout } from "@/base/async/withTimeout";
import { createPersistedStore } from "@/base/storage/persistedStore";
import { areAddressesEqual } from "@/contacts/addressRules";
import type { AccountListener } from "@/user/accounts/accountListeners";
import type { PaymentStore } from "@/user/accounts/paymentStores";
import type { PlainRecorder } from "./makeSignSend";

/** What makes two of them equal. */
const transferFields = {
  accountAddress: nonEmptyText,
  networkMode: nonEmptyText,
  /** A token's identifier, or "KELV". */
  asset: nonEmptyText,
  /** Amounts in sub-units. */
  recipients: strictListOf(record({ recipient: nonEmptyText, amount: nonEmptyText }), 1),
  /** The bytes in hex. */
  memo: text,
};
const plainTransferSchema = record(transferFields);
const plainPaymentSchema = record(
  { ...transferFields, txid: nonEmptyText, signedTransactionData: nonEmptyText, signedAt: number },
  { fee: record({ subUnits: text, isInToken: flag }) },
);
export type PlainTransfer = Infer<typeof plainTransferSchema>;
type PlainPayment = Infer<typeof plainPaymentSchema>;

type Saved = { payments: PlainPayment[] };

/** By then it has arrived or never will, and the history tells. */
const MAX_AGE_MS = 3_600_000;
/** A device that is slower than this is not waited for. */
const MAX_WAIT_MS = 3000;

const isFresh = ({ signedAt }: PlainPayment) => Date.now() - signedAt < MAX_AGE_MS;

export const usePlainPaymentStore = createPersistedStore<Saved>(
  {
    name: "plain-payments",
    saved: ({ payments }) => ({ payments: payments.filter(isFresh) }),
    // A payment may have begun before the device could be read.
    restore: (saved): Saved => ({
      payments: [
        ...usePlainPaymentStore.getState().payments,
        ...(listOf(plainPaymentSchema)(saved.payments) ?? []),
      ],
    }),
    onLoaded: (loaded) => {
      if (!loaded?.payments.every(isFresh)) void updatePayments((payments) => payments);
    },
  },
  () => ({ payments: [] }),
);

async function updatePayments(update: (payments: PlainPayment[]) => PlainPayment[]): Promise<void> {
  const { setState, persist } = usePlainPaymentStore;
  setState(({ payments }) => ({ payments: update(payments.filter(isFresh)) }));
  const saving = persist.whenLoaded().then(persist.flush);
  await withTimeout(MAX_WAIT_MS, saving, "the device doesn't answer").catch((error: unknown) =>
    console.warn("[payment] not written down:", String(error)),
  );
}

/** It was never sent, or the user has been shown what became of it. */
export const forgetPlainPayment = (txid: string): Promise<void> =>
  updatePayments((payments) => payments.filter((payment) => payment.txid !== txid));

const isEqual = (a: PlainTransfer, b: PlainTransfer): boolean =>
  (["accountAddress", "networkMode", "asset", "memo"] as const).every(
    (name) => a[name] === b[name],
  ) &&
  a.recipients.length === b.recipients.length &&
  a.recipients.every(({ recipient, amount }, index) => {
    const other = b.recipients[index]!;
    return amount === other.amount && areAddressesEqual(recipient, other.recipient, "KELV");
  });

export async function findPlainPayment(transfer: PlainTransfer): Promise<PlainPayment | undefined> {
  await usePlainPaymentStore.persist.whenLoaded(MAX_WAIT_MS);
  return usePlainPaymentStore
    .getState()
    .payments.find((payment) => isFresh(payment) && isEqual(payment, transfer));
}

export const plainRecorder = (transfer: PlainTransfer): PlainRecorder => ({
  save: ({ txid, signedTransactionData, fee }) => {
    const payment = { ...transfer, txid, signedTransactionData, fee, signedAt: Date.now() };
    return updatePayments((payments) => [
      payment,
      ...payments.filter((other) => other.txid !== txid),
    ]);
  },
  settle: (txid, outcome) => (outcome === "never sent" ? forgetPlainPayment(txid) : undefined),
  findEarlier: () => findPlainPayment(transfer),
  forget: forgetPlainPayment,
});

export const plainPaymentsListener: AccountListener = {
  onDelete: ({ account: { shortAddress }, networkMode, secretsShared }) => {
    if (secretsShared) return;
    const isOfAccount = (payment: PlainPayment) =>
      payment.accountAddress === shortAddress && payment.networkMode === networkMode;
    return updatePayments((payments) => payments.filter((payment) => !isOfAccount(payment)));
  },
  warning: "Failed to forget the payments of a deleted account:",
};

export const plainPaymentStore: PaymentStore = {
  persist: usePlainPaymentStore.persist,
  copy: ({ networkMode, from, to }) =>
    usePlainPaymentStore.setState(({ payments }) => {
      const copies = payments
        .filter((payment) => payment.accountAddress === from && payment.networkMode === networkMode)
        .map((payment) => ({ ...payment, accountAddress: to }));
      const isCopied = ({ txid, accountAddress }: PlainPayment) =>
        accountAddress === to && copies.some((copy) => copy.txid === txid);
      return { payments: [...copies, ...payments.filter((payment) => !isCopied(payment))] };
    }),
};
