// The signed transfers of all chains that have not settled yet. They hold no secret and outlive their account.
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
 * As it is saved: with the names that each chain has for id and bytes. Records of older versions lack the members
 * from `networkMode` on.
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

/** What each chain calls id and bytes; the others take the plain words. */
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

/** Nothing for a record that can't be read. */
function keptOf(storeKey: string, saved: UnsettledTransfer): KeptTransfer | undefined {
  const { network } = saved;
  const members = savedTransferSchema(saved);
  const [idName, bytesName] = namesOf(network);
  const id = text(saved[idName]);
  const bytes = text(saved[bytesName]);
  if (!members || id === undefined || bytes === undefined) return undefined;
  // The place of an older record is its sender: network mode, network and address.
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
  /** By sender; the second transfer of a sender also by its key. */
  transfers: Transfers;
  saveTransfer: (storeKey: string, transfer: UnsettledTransfer) => void;
  /** With a key, only when the record under this place has it. */
  clearTransfer: (storeKey: string, key?: string) => void;
};

/** A record of an older version doesn't tell its age: it counts from now. */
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

/** Earlier versions keep one transfer of these coins for each sender, and look for it under the sender alone. */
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
