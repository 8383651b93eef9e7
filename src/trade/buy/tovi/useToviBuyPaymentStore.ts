// Records payments for orders that are paid in the payment token. Each payment is recorded before it's sent. Until the
// service has counted it, or the record is undone, no other payment for the same order can be recorded.
import { isUnsignedAmount } from "@/base/amounts/unsignedAmount";
import { flag, number, record, text, textMatching, type Infer } from "@/base/validation/schemas";
import { parseEntries, type ByName } from "@/base/collections/entriesByName";
import { createPersistedStore } from "@/base/storage/persistedStore";
import { entryIn, saveEntry } from "@/base/storage/saveEntry";
import { copyEntries, type PaymentStore } from "@/user/accounts/paymentStores";

/** An order, and who pays it. */
export type ToviOrderKey = {
  id: number;
  /** The short address. */
  accountAddress: string;
  networkMode: string;
};

export const toviPaymentKey = ({ networkMode, accountAddress, id }: ToviOrderKey): string =>
  [networkMode, accountAddress, id].join(":");

const digits = textMatching(/^\d+$/);
const paymentSchema = record({
  txHash: text,
  /** In the token's sub-units. */
  amountSubUnit: digits,
  /** How much of the order the service had counted before this payment. */
  filledAmountSubUnit: digits,
  /** In ms. */
  recordedAt: number,
});
export type ToviBuyPaymentRecord = Infer<typeof paymentSchema>;

type Saved = {
  payments: ByName<ToviBuyPaymentRecord>;
  /** Whether the transfer's fee is paid in the token. */
  gaslessChoices: ByName<boolean>;
};
type State = Saved & {
  /** Resolves once the payment is saved. The returned function undoes this. */
  record: (
    order: ToviOrderKey & { filledAmountSubUnit: string },
    txHash: string,
    amountSubUnit: string,
  ) => Promise<() => Promise<void>>;
  rememberGasless: (order: ToviOrderKey, choice: boolean) => Promise<void>;
  forgetGasless: (order: ToviOrderKey) => Promise<void>;
};

const unavailableError = () => new Error("Payment record unavailable");

export const useToviBuyPaymentStore = createPersistedStore<State, Saved>(
  {
    name: "tovi-buy-payments",
    version: 1,
    saved: ({ payments, gaslessChoices }) => ({ payments, gaslessChoices }),
    restore: ({ payments, gaslessChoices }) => ({
      payments: parseEntries(payments, paymentSchema),
      gaslessChoices: parseEntries(gaslessChoices, flag),
    }),
  },
  (set, get) => {
    const persistence = () => useToviBuyPaymentStore.persist;
    const hasLoaded = () => persistence().hasLoaded();
    const saveChoice = (key: string, choice: boolean | undefined) =>
      saveEntry(persistence(), entryIn(useToviBuyPaymentStore, "gaslessChoices", key), choice);

    return {
      payments: {},
      gaslessChoices: {},
      record: async (order, txHash, amountSubUnit) => {
        if (
          !hasLoaded() ||
          !txHash ||
          !isUnsignedAmount(amountSubUnit) ||
          BigInt(amountSubUnit) === 0n
        ) {
          throw unavailableError();
        }
        const { filledAmountSubUnit } = order;
        const entry = entryIn(useToviBuyPaymentStore, "payments", toviPaymentKey(order));
        const previous = entry.read();
        const isSame = previous?.txHash === txHash;
        if (previous && !isSame && !hasCounted(previous, filledAmountSubUnit)) {
          throw new Error("Payment is awaiting confirmation");
        }
        const written = isSame
          ? { ...previous }
          : { txHash, amountSubUnit, filledAmountSubUnit, recordedAt: Date.now() };
        await saveEntry(persistence(), entry, written);
        return async () => {
          if (isSame || entry.read() !== written) return;
          entry.put(previous);
          await persistence().flush();
        };
      },
      rememberGasless: async (order, choice) => {
        if (!hasLoaded()) throw unavailableError();
        await saveChoice(toviPaymentKey(order), choice);
      },
      forgetGasless: async (order) => {
        const key = toviPaymentKey(order);
        if (hasLoaded() && get().gaslessChoices[key] !== undefined)
          await saveChoice(key, undefined);
      },
    };
  },
);

/** Whether the service has counted the payment. `filled` is how much of the order it has counted so far. */
export const hasCounted = (
  { filledAmountSubUnit, amountSubUnit }: ToviBuyPaymentRecord,
  filled: string,
): boolean => BigInt(filled) >= BigInt(filledAmountSubUnit) + BigInt(amountSubUnit);

export const toviBuyPaymentStore: PaymentStore = {
  persist: useToviBuyPaymentStore.persist,
  copy: (change) => {
    const beginningOf = (address: string) => `${change.networkMode}:${address}:`;
    useToviBuyPaymentStore.setState(({ payments, gaslessChoices }) => ({
      payments: copyEntries(payments, change, beginningOf),
      gaslessChoices: copyEntries(gaslessChoices, change, beginningOf),
    }));
  },
};
