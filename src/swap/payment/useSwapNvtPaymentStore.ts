// Saved payments of orders that are paid in a user token. An order is paid at most once, even after a crash: the signed
// transaction is saved here before it's sent, and a record with a signed transaction is never overwritten by a new
// payment.
import { count, flag, record, text } from "@/base/validation/schemas";
import { entryOf, parseEntries, type ByName } from "@/base/collections/entriesByName";
import { createPersistedStore } from "@/base/storage/persistedStore";
import { entryIn, saveEntry } from "@/base/storage/saveEntry";
import { copyEntries, type PaymentStore } from "@/user/accounts/paymentStores";
import { swapGaslessDetailSchema, type SwapGaslessDetail } from "../relay/gaslessDetail";
import {
  swapNvtPaymentKey,
  SwapNvtPaymentError,
  swapNvtSellDraftKey,
  type SwapNvtPaymentChoice,
  type SwapNvtPaymentRecord,
  type SwapNvtPaymentScope,
} from "./tokenPaymentRules";

/** A sell that was just placed and whose progress screen hasn't been opened yet. */
export type SwapNvtSellDraft = {
  swapId: string;
  nvtIdentifier: string;
  nvtSymbol?: string;
  gasless?: SwapGaslessDetail;
  scope: SwapNvtPaymentScope;
  choice: SwapNvtPaymentChoice;
};

type Saved = {
  payments: ByName<SwapNvtPaymentRecord>;
  /** One per account and network. */
  sellDrafts: ByName<SwapNvtSellDraft>;
};

/**
 * The promises resolve once the change is saved on the device. Unless noted otherwise, they reject with the reason
 * "storage" if it can't be saved.
 */
type Actions = {
  save: (scope: SwapNvtPaymentScope, choice: SwapNvtPaymentChoice) => Promise<void>;
  stageSell: (draft: SwapNvtSellDraft) => Promise<void>;
  /** Never rejects. If the change can't be saved, the draft stays. */
  clearSellDraft: (networkMode: string, accountAddress: string, swapId: string) => Promise<void>;
  recordBroadcast: (
    scope: SwapNvtPaymentScope,
    txHash: string,
    signedTransactionData: string,
  ) => Promise<void>;
  /** Removes a transaction that was never sent, and keeps the terms. */
  clearUnsent: (scope: SwapNvtPaymentScope, txHash: string) => Promise<void>;
  markSubmitted: (scope: SwapNvtPaymentScope, txHash: string) => void;
};

const paymentRecordSchema = record(
  {
    identifier: text,
    amount: text,
    depositAddress: text,
    gasless: flag,
    fee: text,
    decimals: count,
  },
  { txHash: text, signedTransactionData: text, submitted: flag },
);

const sellDraftSchema = record(
  {
    swapId: text,
    nvtIdentifier: text,
    scope: record({ networkMode: text, accountAddress: text, swapId: text }),
    choice: paymentRecordSchema,
  },
  { nvtSymbol: text, gasless: swapGaslessDetailSchema },
);

const storageError = () => new SwapNvtPaymentError("storage");

const choiceOf = ({
  identifier,
  amount,
  depositAddress,
  gasless,
  fee,
  decimals,
}: SwapNvtPaymentChoice): SwapNvtPaymentChoice => ({
  identifier,
  amount,
  depositAddress,
  gasless,
  fee,
  decimals,
});

export const useSwapNvtPaymentStore = createPersistedStore<Saved & Actions, Saved>(
  {
    name: "swap-nvt-payments",
    version: 1,
    saved: ({ payments, sellDrafts }) => ({ payments, sellDrafts }),
    restore: ({ payments, sellDrafts }) => ({
      payments: parseEntries(payments, paymentRecordSchema),
      sellDrafts: parseEntries(sellDrafts, sellDraftSchema),
    }),
  },
  (set, get) => {
    const device = () => useSwapNvtPaymentStore.persist;
    const paymentOf = (scope: SwapNvtPaymentScope) =>
      entryIn(useSwapNvtPaymentStore, "payments", swapNvtPaymentKey(scope));
    const assertLoaded = () => {
      if (!device().hasLoaded()) throw storageError();
    };
    const assertSaved = async (writing: Promise<void>) => {
      try {
        await writing;
      } catch {
        throw storageError();
      }
    };

    return {
      payments: {},
      sellDrafts: {},
      save: async (scope, choice) => {
        assertLoaded();
        const payment = paymentOf(scope);
        if (payment.read()?.txHash) throw new Error("Payment already recorded");
        payment.put(choiceOf(choice));
        await assertSaved(device().flush());
      },
      stageSell: async (draft) => {
        assertLoaded();
        const key = swapNvtPaymentKey(draft.scope);
        if (get().payments[key]?.txHash) return;
        const { networkMode, accountAddress } = draft.scope;
        const draftKey = swapNvtSellDraftKey(networkMode, accountAddress);
        set(({ payments, sellDrafts }) => ({
          payments: { ...payments, [key]: choiceOf(draft.choice) },
          sellDrafts: { ...sellDrafts, [draftKey]: draft },
        }));
        await assertSaved(device().flush());
      },
      clearSellDraft: async (networkMode, accountAddress, swapId) => {
        const key = swapNvtSellDraftKey(networkMode, accountAddress);
        const draft = entryIn(useSwapNvtPaymentStore, "sellDrafts", key);
        if (draft.read()?.swapId !== swapId) return;
        await saveEntry(device(), draft, undefined).catch(() => undefined);
      },
      recordBroadcast: async (scope, txHash, signedTransactionData) => {
        const entry = paymentOf(scope);
        const payment = entry.read();
        const canRecord = payment !== undefined && !payment.txHash;
        if (!device().hasLoaded() || !canRecord || !txHash || !signedTransactionData) {
          throw new Error("Payment already recorded or unavailable");
        }
        const signed = { ...payment, txHash, signedTransactionData, submitted: false };
        await assertSaved(saveEntry(device(), entry, signed));
      },
      clearUnsent: async (scope, txHash) => {
        const entry = paymentOf(scope);
        const payment = entry.read();
        if (!payment || payment.txHash !== txHash || payment.submitted) return;
        await assertSaved(saveEntry(device(), entry, choiceOf(payment)));
      },
      markSubmitted: (scope, txHash) => {
        const entry = paymentOf(scope);
        const payment = entry.read();
        if (payment?.txHash === txHash && !payment.submitted) {
          entry.put({ ...payment, submitted: true });
        }
      },
    };
  },
);

export const swapNvtPaymentStore: PaymentStore = {
  persist: useSwapNvtPaymentStore.persist,
  copy: (change) =>
    useSwapNvtPaymentStore.setState(({ payments, sellDrafts }) => {
      const { networkMode, from, to } = change;
      const draftKey = (address: string) => swapNvtSellDraftKey(networkMode, address);
      const draft = entryOf(sellDrafts, draftKey(from));
      const scope = draft && { ...draft.scope, accountAddress: to };
      return {
        // Payment keys start like draft keys, but have the order's ID as a third element.
        payments: copyEntries(payments, change, (address) => `${draftKey(address).slice(0, -1)},`),
        sellDrafts: scope ? { ...sellDrafts, [draftKey(to)]: { ...draft, scope } } : sellDrafts,
      };
    }),
};
