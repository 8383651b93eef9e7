// The kept transfers of every feature that has no repository of its own. They contain no secrets, and stay when their
// account is removed.
import { anything, count, flag, record, text, strictListOf } from "@/base/validation/schemas";
import { validEntries, withoutEntry, type ByName } from "@/base/collections/entriesByName";
import { createPersistedStore } from "@/base/storage/persistedStore";
import {
  isSameSender,
  type KeptTransfer,
  type TransferRepository,
  unsettledSenderKey,
} from "./keptTransfer";

const RETENTION_MS = 30 * 86_400_000;

/**
 * The saved format, in which some chains have their own names for `id` and `bytes`. Records from older versions lack
 * `networkMode` and the fields after it.
 */
export type UnsettledTransfer = Record<string, unknown> & {
  network: string;
  key: string;
  fee: string;
  mayBeInFlight: boolean;
  networkMode?: string;
  sender?: string;
  isOrder?: boolean;
  signedAt?: number;
};

/** The names of `id` and `bytes` in saved records, for chains that have their own. */
const NAMES: Partial<Record<string, readonly [id: string, bytes: string]>> = {
  solana: ["signature", "serialized"],
  bitcoin: ["txid", "hex"],
  zcash: ["txid", "hex"],
};
const namesOf = (network: string) => NAMES[network] ?? (["id", "bytes"] as const);

function savedOf(transfer: KeptTransfer): UnsettledTransfer {
  const { sender, id, bytes, ...rest } = transfer;
  const { networkMode, network, address } = sender;
  const [idName, bytesName] = namesOf(network);
  return { network, ...rest, [idName]: id, [bytesName]: bytes, networkMode, sender: address };
}

const savedTransferSchema = record(
  { key: text, fee: text, mayBeInFlight: flag },
  {
    nonce: count,
    expiration: count,
    lastValidBlockHeight: count,
    rentExemptMinimum: text,
    outpoints: strictListOf(text),
    expiryHeight: count,
    isSent: flag,
    isGivenUp: flag,
    earlier: strictListOf(record({ id: text, fee: text })),
    data: anything,
  },
);

/** Undefined if the record can't be read. */
function keptOf(storeKey: string, saved: UnsettledTransfer): KeptTransfer | undefined {
  const { network } = saved;
  const members = savedTransferSchema(saved);
  const [idName, bytesName] = namesOf(network);
  const id = text(saved[idName]);
  const bytes = text(saved[bytesName]);
  if (!members || id === undefined || bytes === undefined) return undefined;
  // An older record's key is its sender: network mode, network, and address.
  const [networkMode = "", address = ""] = storeKey.split(`|${network}|`);
  return {
    ...members,
    id,
    bytes,
    isOrder: saved.isOrder ?? false,
    signedAt: saved.signedAt ?? 0,
    sender: {
      networkMode: saved.networkMode ?? networkMode,
      network,
      address: saved.sender ?? address,
    },
  };
}

type Transfers = ByName<UnsettledTransfer>;
type State = {
  /** The keys come from `newStoreKeyFor`. */
  transfers: Transfers;
  saveTransfer: (storeKey: string, transfer: UnsettledTransfer) => void;
  /** If `key` is given, the record is removed only if it has that key. */
  clearTransfer: (storeKey: string, key?: string) => void;
};

/** Records from older versions have no `signedAt`, so their age is counted from now. */
function withoutOld(transfers: Transfers, now = Date.now()): Transfers {
  const young = Object.entries(transfers)
    .map(
      ([storeKey, transfer]) =>
        [storeKey, { ...transfer, signedAt: transfer.signedAt ?? now }] as const,
    )
    .filter(([, { signedAt }]) => signedAt > now - RETENTION_MS);
  return Object.fromEntries(young);
}

export const useUnsettledTransferStore = createPersistedStore<State, Pick<State, "transfers">>(
  {
    name: "unsettled-transfer-store",
    version: 1,
    saved: ({ transfers }) => ({ transfers: withoutOld(transfers) }),
    restore: ({ transfers }) => ({ transfers: withoutOld(validEntries(transfers)) }),
  },
  (set) => ({
    transfers: {},
    saveTransfer: (storeKey, transfer) =>
      set(({ transfers }) => ({ transfers: { ...transfers, [storeKey]: { ...transfer } } })),
    clearTransfer: (storeKey, key) =>
      set((state) => {
        const isOther = key !== undefined && state.transfers[storeKey]?.key !== key;
        return isOther ? state : { transfers: withoutEntry(state.transfers, storeKey) };
      }),
  }),
);

/**
 * On these chains, older versions keep one transfer per sender, and look it up by the sender alone. So a sender's first
 * transfer is still saved that way, unless it belongs to an order.
 */
const ONE_BY_SENDER = ["solana", "bitcoin", "zcash"];

let read: { from: Transfers; transfers: Map<string, KeptTransfer>; all: readonly KeptTransfer[] };

function readAll() {
  const { transfers: from } = useUnsettledTransferStore.getState();
  if (read?.from === from) return read;
  const transfers = new Map<string, KeptTransfer>();
  for (const [storeKey, saved] of Object.entries(from)) {
    const transfer = keptOf(storeKey, saved);
    if (transfer) transfers.set(storeKey, transfer);
  }
  read = { from, transfers, all: [...transfers.values()] };
  return read;
}

const isSameTransfer = (a: KeptTransfer, b: KeptTransfer) =>
  a.key === b.key && isSameSender(a.sender, b.sender);

const storeKeyOf = (transfer: KeptTransfer): string | undefined =>
  [...readAll().transfers].find(([, kept]) => isSameTransfer(kept, transfer))?.[0];

function newStoreKeyFor({ sender, key, isOrder }: KeptTransfer): string {
  const ofSender = unsettledSenderKey(sender);
  const isFree = !(ofSender in useUnsettledTransferStore.getState().transfers);
  return isFree && !isOrder && ONE_BY_SENDER.includes(sender.network)
    ? ofSender
    : `${ofSender}|${key}`;
}

export const unsettledTransfers: TransferRepository = {
  whenLoaded: (timeout) => useUnsettledTransferStore.persist.whenLoaded(timeout),
  all: () => readAll().all,
  put: (transfer) =>
    useUnsettledTransferStore
      .getState()
      .saveTransfer(storeKeyOf(transfer) ?? newStoreKeyFor(transfer), savedOf(transfer)),
  remove: (transfer) => {
    const storeKey = storeKeyOf(transfer);
    if (storeKey !== undefined) useUnsettledTransferStore.getState().clearTransfer(storeKey);
  },
  flush: () => useUnsettledTransferStore.persist.flush(),
  subscribe: (listener) => useUnsettledTransferStore.subscribe(listener),
};
