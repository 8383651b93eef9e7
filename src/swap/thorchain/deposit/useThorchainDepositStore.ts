// The signed coin deposits of Thorchain orders. Each is saved before it's sent, so that no order is paid twice. Once
// the relay has accepted one as the order's payment, its record is final.
import { count, flag, type Infer, record, text, strictListOf } from "@/base/validation/schemas";
import { validEntries, withoutEntry, type ByName } from "@/base/collections/entriesByName";
import { createPersistedStore } from "@/base/storage/persistedStore";

const depositRecordSchema = record(
  {
    orderId: text,
    /** The transaction's ID on the coin's chain. */
    txHash: text,
    /** The signed transaction. For Tron and Zcash, a JSON string that also has its details. */
    serialized: text,
  },
  {
    /** Solana only. */
    lastValidBlockHeight: count,
    mayBeInFlight: flag,
    /** The relay knows about it. */
    submitted: flag,
    // Older records lack everything below.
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
    /** The other attempts at this payment, both older and newer. At most one attempt can go through. */
    earlier: strictListOf(record({ id: text, fee: text })),
  },
);
export type ThorchainCoinDepositRecord = Infer<typeof depositRecordSchema>;

type Deposits = ByName<ThorchainCoinDepositRecord>;

type DepositStore = {
  /** By order ID. */
  deposits: Deposits;
  /** Replaces the order's record, unless the relay already knows about that deposit. */
  replace: (deposit: ThorchainCoinDepositRecord) => void;
  clear: (orderId: string) => void;
  /** `txHash` is the attempt that the chain accepted. */
  markSubmitted: (orderId: string, txHash: string) => void;
};

export const attemptHashesOf = ({
  txHash,
  earlier = [],
}: Pick<ThorchainCoinDepositRecord, "txHash" | "earlier">): string[] => [
  txHash,
  ...earlier.map(({ id }) => id),
];

/** If `txHash` is in `earlier`, swaps it with the record's own hash. Otherwise, returns the same record. */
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
