// The signed transfers of all chains that have not settled yet. They hold no secret and outlive their account.
import { anything, count, flag, record, text, wholeListOf } from "@/base/answers/readers";
import { soundEntries, withoutEntry, type ByName } from "@/base/collections/entriesByName";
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

const readMembers = record(
  { key: text, fee: text, mayBeInFlight: flag },
  {
    nonce: count,
    expiration: count,
    lastValidBlockHeight: count,
    rentExemptMinimum: text,
    outpoints: wholeListOf(text),
    expiryHeight: count,
    isSent: flag,
    isGivenUp: flag,
    earlier: wholeListOf(record({ id: text, fee: text })),
    data: anything,
  },
);

/** Nothing for a record that can't be read. */
function keptOf(place: string, saved: UnsettledTransfer): KeptTransfer | undefined {
  const { network } = saved;
  const members = readMembers(saved);
  const [idName, bytesName] = namesOf(network);
  const id = text(saved[idName]);
  const bytes = text(saved[bytesName]);
  if (!members || id === undefined || bytes === undefined) return undefined;
  // The place of an older record is its sender: network mode, network and address.
  const [networkMode = "", address = ""] = place.split(`|${network}|`);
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
  saveTransfer: (place: string, transfer: UnsettledTransfer) => void;
  /** With a key, only when the record under this place has it. */
  clearTransfer: (place: string, key?: string) => void;
};

/** A record of an older version doesn't tell its age: it counts from now. */
function withoutOld(transfers: Transfers, now = Date.now()): Transfers {
  const young = Object.entries(transfers)
    .map(
      ([place, transfer]) => [place, { ...transfer, signedAt: transfer.signedAt ?? now }] as const,
    )
    .filter(([, { signedAt }]) => signedAt > now - RETENTION_MS);
  return Object.fromEntries(young);
}

export const useUnsettledTransferStore = createPersistedStore<State, Pick<State, "transfers">>(
  {
    name: "unsettled-transfer-store",
    version: 1,
    saved: ({ transfers }) => ({ transfers: withoutOld(transfers) }),
    restore: ({ transfers }) => ({ transfers: withoutOld(soundEntries(transfers)) }),
  },
  (set) => ({
    transfers: {},
    saveTransfer: (place, transfer) =>
      set(({ transfers }) => ({ transfers: { ...transfers, [place]: { ...transfer } } })),
    clearTransfer: (place, key) =>
      set((state) => {
        const isOther = key !== undefined && state.transfers[place]?.key !== key;
        return isOther ? state : { transfers: withoutEntry(state.transfers, place) };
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
  for (const [place, saved] of Object.entries(from)) {
    const transfer = keptOf(place, saved);
    if (transfer) transfers.set(place, transfer);
  }
  read = { from, transfers, all: [...transfers.values()] };
  return read;
}

const isSameTransfer = (a: KeptTransfer, b: KeptTransfer) =>
  a.key === b.key && isSameSender(a.sender, b.sender);

const placeOf = (transfer: KeptTransfer): string | undefined =>
  [...readAll().transfers].find(([, kept]) => isSameTransfer(kept, transfer))?.[0];

function freePlaceFor({ sender, key, isOrder }: KeptTransfer): string {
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
      .saveTransfer(placeOf(transfer) ?? freePlaceFor(transfer), savedOf(transfer)),
  remove: (transfer) => {
    const place = placeOf(transfer);
    if (place !== undefined) useUnsettledTransferStore.getState().clearTransfer(place);
  },
  flush: () => useUnsettledTransferStore.persist.flush(),
  subscribe: (listener) => useUnsettledTransferStore.subscribe(listener),
};
