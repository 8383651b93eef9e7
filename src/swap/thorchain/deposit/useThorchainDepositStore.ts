// The signed coin deposits of Thorchain orders. Each lies here before it is sent, so that no order is paid twice. What
// the relay has taken for an order's payment is final.
import { count, flag, type Infer, record, text, strictListOf } from "@/base/validation/schemas";
import { validEntries, withoutEntry, type ByName } from "@/base/collections/entriesByName";
import { createPersistedStore } from "@/base/storage/persistedStore";

const depositRecordSchema = record(
  {
    orderId: text,
    /** As the coin's chain names it. */
    txHash: text,
    /** The signed bytes as they are sent; Tron's and Zcash's as JSON text with all that belongs to them. */
    serialized: text,
  },
  {
    /** Solana. */
    lastValidBlockHeight: count,
    mayBeInFlight: flag,
    /** The relay knows of it. */
    submitted: flag,
    // Older records lack the rest.
    networkMode: text,
    network: text,
    address: text,
    /** In the coin's base units. */
    fee: text,
    signedAt: count,
    nonce: count,
    outpoints: strictListOf(text),
    rentExemptMinimum: text,
    isSent: flag,
    isGivenUp: flag,
    /** Whose place it took, or what took its own: at most one of them all can be paid. */
    earlier: strictListOf(record({ id: text, fee: text })),
  },
);
export type ThorchainCoinDepositRecord = Infer<typeof depositRecordSchema>;

type Deposits = ByName<ThorchainCoinDepositRecord>;

type DepositStore = {
  /** By order. */
  deposits: Deposits;
  /** Writes over anything but what the relay knows of. */
  replace: (deposit: ThorchainCoinDepositRecord) => void;
  clear: (orderId: string) => void;
  /** `txHash`: the try that the chain has taken. */
  markSubmitted: (orderId: string, txHash: string) => void;
};

export const attemptHashesOf = ({
  txHash,
  earlier = [],
}: Pick<ThorchainCoinDepositRecord, "txHash" | "earlier">): string[] => [
  txHash,
  ...earlier.map(({ id }) => id),
];

/** The same record when it is that try already. */
export function withWinner(
  deposit: ThorchainCoinDepositRecord,
  txHash: string,
): ThorchainCoinDepositRecord {
  const { earlier = [], fee = "0" } = deposit;
  const winner = earlier.find(({ id }) => id === txHash);
  if (!winner || deposit.txHash === txHash) return deposit;
  const others = earlier.filter((one) => one !== winner);
  return {
    ...deposit,
    txHash,
    fee: winner.fee,
    earlier: [{ id: deposit.txHash, fee }, ...others],
  };
}

export const useThorchainDepositStore = createPersistedStore<
  DepositStore,
  Pick<DepositStore, "deposits">
>(
  {
    name: "thorchain-coin-deposits",
    saved: ({ deposits }) => ({ deposits }),
    restore: ({ deposits }) => ({
      deposits: Object.fromEntries(
        Object.entries(validEntries(deposits)).flatMap(([orderId, saved]) => {
          const deposit = depositRecordSchema(saved);
          return deposit ? [[orderId, deposit] as const] : [];
        }),
      ),
    }),
  },
  (set) => {
    const change = (orderId: string, next: (deposits: Deposits) => Deposits) =>
      set((state) => {
        const deposits = state.deposits[orderId]?.submitted ? state.deposits : next(state.deposits);
        return deposits === state.deposits ? state : { deposits };
      });
    return {
      deposits: {},
      replace: (deposit) =>
        change(deposit.orderId, (all) => ({ ...all, [deposit.orderId]: deposit })),
      clear: (orderId) => change(orderId, (all) => withoutEntry(all, orderId)),
      markSubmitted: (orderId, txHash) =>
        change(orderId, (all) => {
          const deposit = all[orderId];
          if (!deposit || !attemptHashesOf(deposit).includes(txHash)) return all;
          return { ...all, [orderId]: { ...withWinner(deposit, txHash), submitted: true } };
        }),
    };
  },
);
