// The records of payments to the shop's checkout page. They make sure that an order is paid at most once: each record
// is saved before its transaction goes to the node, and none is ever removed. One damaged record blocks all such
// payments, since it may belong to an order that was already paid.
import { fieldsOf } from "@/base/validation/fieldsOf";
import { createPersistedStore } from "@/base/storage/persistedStore";
import { entryIn, saveEntry } from "@/base/storage/saveEntry";
import { accountNetworkMode } from "@/user/accounts/account";
import type { PaymentStore } from "@/user/accounts/paymentStores";
import { currentAccount, useUserStore } from "@/user/accounts/useUserStore";
import { useMiningPaymentStore, type MerchantPayRequest } from "@/user/useMiningPaymentStore";
import { OrderError, orderError } from "../orderError";
import { checkPayment, isSameOrigin } from "./merchantCheck";

export type MerchantPaymentRecovery = {
  request: MerchantPayRequest;
  /** The payer. */
  accountAddress: string;
  txHash: string;
  /** Stays "sending" if the node never confirmed that it accepted the transaction. */
  stage: "sending" | "submitted";
  createdAt: number;
  /** The shop has confirmed the payment. */
  resolved?: boolean;
};
type Records = Record<string, MerchantPaymentRecovery>;

const isFilled = (value: unknown): value is string => typeof value === "string" && value !== "";
const isPayableToken = (tokenName: unknown) =>
  typeof tokenName === "string" && ["KELV", "TOVI"].includes(tokenName.toUpperCase());

/** A saved record that fails this check blocks all such payments, so its rules must never become stricter. */
export function isMerchantRecovery(value: unknown): value is MerchantPaymentRecovery {
  const { request, accountAddress, txHash, stage, createdAt, resolved } = fieldsOf(value);
  const asked = fieldsOf(request);
  const { merchantOrigin, returnUrl } = asked;
  return (
    asked.source === "webview" &&
    isPayableToken(asked.tokenName) &&
    [asked.orderId, asked.networkMode, accountAddress, txHash].every(isFilled) &&
    (asked.accountAddress === undefined || asked.accountAddress === accountAddress) &&
    (stage === "sending" || stage === "submitted") &&
    Number.isFinite(createdAt) &&
    (resolved === undefined || typeof resolved === "boolean") &&
    isFilled(merchantOrigin) &&
    isFilled(returnUrl) &&
    isSameOrigin({ merchantOrigin, returnUrl }) &&
    new URL(merchantOrigin).origin === merchantOrigin
  );
}

export const merchantRecoveryKey = (
  { networkMode, merchantOrigin, orderId }: MerchantPayRequest,
  accountAddress: string,
): string => JSON.stringify([networkMode, accountAddress, merchantOrigin, orderId]);

const keyOf = ({ request, accountAddress }: MerchantPaymentRecovery) =>
  merchantRecoveryKey(request, accountAddress);

function parseRecords(saved: unknown): Records {
  const { records = {} } = fieldsOf(saved);
  const isMap = typeof records === "object" && records !== null && !Array.isArray(records);
  const all = isMap ? Object.values(records) : [undefined];
  if (!all.every(isMerchantRecovery)) throw new Error("Invalid payment recovery data");
  return Object.fromEntries(all.map((record) => [keyOf(record), record]));
}

type RecoveryState = {
  records: Records;
  /** Resolves once the record is saved on the device. */
  begin: (record: MerchantPaymentRecovery) => Promise<void>;
  submitted: (key: string, txHash: string) => void;
  resolve: (key: string, txHash: string) => Promise<void>;
};

export const useMerchantPaymentRecoveryStore = createPersistedStore<
  RecoveryState,
  Pick<RecoveryState, "records">
>(
  {
    name: "merchant-payment-recovery",
    version: 1,
    saved: ({ records }) => ({ records }),
    restore: (saved) => ({ records: parseRecords(saved) }),
    waitWhenDamaged: true,
  },
  (set, get) => {
    const change = (key: string, txHash: string, members: Partial<MerchantPaymentRecovery>) => {
      const record = get().records[key];
      if (record?.txHash !== txHash) return false;
      set(({ records }) => ({ records: { ...records, [key]: { ...record, ...members } } }));
      return true;
    };
    const persistence = () => useMerchantPaymentRecoveryStore.persist;
    return {
      records: {},
      begin: async (record) => {
        if (!persistence().hasLoaded() || !isMerchantRecovery(record)) {
          throw new Error("Payment recovery unavailable");
        }
        const entry = entryIn(useMerchantPaymentRecoveryStore, "records", keyOf(record));
        if (entry.read()) throw new Error("Payment is awaiting confirmation");
        await saveEntry(persistence(), entry, record);
      },
      submitted: (key, txHash) => void change(key, txHash, { stage: "submitted" }),
      resolve: async (key, txHash) => {
        if (change(key, txHash, { resolved: true })) await persistence().flush();
      },
    };
  },
);

export const merchantPaymentStore: PaymentStore = {
  persist: useMerchantPaymentRecoveryStore.persist,
  copy: ({ networkMode, from, to, isTaken }) =>
    useMerchantPaymentRecoveryStore.setState(({ records }) => {
      const copies = Object.values(records)
        .filter(
          ({ accountAddress, request }) =>
            accountAddress === from && request.networkMode === networkMode,
        )
        // The request also contains the payer's address. If it didn't match the record's, the record would block all
        // checkout payments.
        .map(({ request, ...record }) => ({
          ...record,
          accountAddress: to,
          request: { ...request, accountAddress: to },
        }));
      const copied = Object.fromEntries(copies.map((copy) => [keyOf(copy), copy]));
      return { records: isTaken ? { ...copied, ...records } : { ...records, ...copied } };
    }),
};

/** Only payments in KELV or TOVI are recorded here. Those in other tokens are recorded like plain payments. */
export const supportsMerchantRecovery = (request: MerchantPayRequest | undefined): boolean =>
  request?.source === "webview" && isPayableToken(request.tokenName);

/** The current account's short address. */
export const currentMerchantAccount = (): string | undefined =>
  currentAccount()?.shortAddress || undefined;

const currentMode = () => useUserStore.getState().currentAccountNetworkMode;

export function getMerchantRecovery(
  request: MerchantPayRequest | undefined,
  { records }: Pick<RecoveryState, "records"> = useMerchantPaymentRecoveryStore.getState(),
): MerchantPaymentRecovery | undefined {
  const account = currentMerchantAccount();
  const isMeant =
    request && supportsMerchantRecovery(request) && request.networkMode === currentMode();
  return isMeant && account ? records[merchantRecoveryKey(request, account)] : undefined;
}

export function assertMerchantNotSubmitted(request: MerchantPayRequest | undefined): void {
  if (!supportsMerchantRecovery(request)) return;
  if (!useMerchantPaymentRecoveryStore.persist.hasLoaded()) {
    throw new OrderError("miningBuy:recovery.unavailable");
  }
  if (getMerchantRecovery(request)) throw new OrderError("miningBuy:recovery.pending");
}

/** Throws if the current account or network isn't the one that the checkout page asked to pay. */
export function assertMerchantContext({ networkMode, accountAddress }: MerchantPayRequest): void {
  const account = currentAccount();
  const isPayer =
    account &&
    networkMode === accountNetworkMode(account) &&
    networkMode === currentMode() &&
    (!accountAddress || accountAddress === account.shortAddress);
  if (!isPayer) throw orderError("changed");
}

/**
 * Call this right before the transaction goes to the node. Resolves to the record's key, or to undefined if this kind
 * of payment isn't recorded.
 */
export async function recordMerchantBroadcast(
  request: MerchantPayRequest,
  txHash: string,
): Promise<string | undefined> {
  if (!supportsMerchantRecovery(request)) return undefined;
  assertMerchantNotSubmitted(request);
  assertMerchantContext(request);
  const accountAddress = currentMerchantAccount();
  if (!accountAddress) throw orderError("changed");
  const record: MerchantPaymentRecovery = {
    request: { ...request, accountAddress },
    accountAddress,
    txHash,
    stage: "sending",
    createdAt: Date.now(),
  };
  try {
    await useMerchantPaymentRecoveryStore.getState().begin(record);
  } catch {
    throw new OrderError("miningBuy:recovery.unavailable");
  }
  return keyOf(record);
}

/** The shop's return page, with the transaction and its status. */
export function merchantRecoveryUrl({ request, txHash, stage }: MerchantPaymentRecovery): string {
  const url = new URL(request.returnUrl);
  url.searchParams.set("nvt_tx", txHash);
  url.searchParams.set("nvt_status", stage === "submitted" ? "submitted" : "unknown");
  return url.href;
}

/** The newest payment to this shop that the shop hasn't confirmed as completed. */
export const latestMerchantRecovery = (
  merchantOrigin: string,
  records: Records = useMerchantPaymentRecoveryStore.getState().records,
): MerchantPaymentRecovery | undefined =>
  Object.values(records)
    .filter(
      ({ resolved, accountAddress, request }) =>
        !resolved &&
        accountAddress === currentMerchantAccount() &&
        request.networkMode === currentMode() &&
        request.merchantOrigin === merchantOrigin,
    )
    .sort((one, other) => other.createdAt - one.createdAt)[0];

/** Asks the shop whether the payment is completed. Never rejects. */
export async function refreshMerchantRecovery(
  record: MerchantPaymentRecovery,
  signal?: AbortSignal,
): Promise<void> {
  if (!isMerchantRecovery(record) || signal?.aborted) return;
  const { request, txHash } = record;
  try {
    const check = await checkPayment(request, { txHash, signal });
    const isCompleted =
      check.success === true &&
      check.orderId === request.orderId &&
      check.paymentId === check.askedFor &&
      check.status === "completed" &&
      check.settlementPending !== true;
    if (!isCompleted) return;
    await useMerchantPaymentRecoveryStore.getState().resolve(keyOf(record), txHash);
  } catch {
    // `useMerchantPaymentRecoveryMonitor` will ask again shortly.
  }
}

/** Hands the payment over to the checkout page, which shows the order's status. */
export function resumeMerchantPayment(record: MerchantPaymentRecovery): void {
  const { txHash, request } = record;
  const { setSuccessResult, setPendingRequest } = useMiningPaymentStore.getState();
  setSuccessResult({
    returnUrl: merchantRecoveryUrl(record),
    txHash,
    tokenName: request.tokenName,
  });
  setPendingRequest(null);
}
