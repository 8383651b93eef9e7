// All kept transfers of the wallet, wherever they lie.
import { useSyncExternalStore } from "react";
import {
  isSameSender,
  type KeptTransfer,
  TransferNotSaved,
  type TransferSender,
  type TransferShelf,
} from "./keptTransfer";
import { unsettledTransfers } from "./useUnsettledTransferStore";

const LONGEST_LOAD_MS = 5000;

const shelves: TransferShelf[] = [unsettledTransfers];

/** For the start of the app: a transfer is held up by those of a feature that was never opened, too. */
export function addTransferShelf(shelf: TransferShelf): void {
  if (!shelves.includes(shelf)) shelves.push(shelf);
}

/** Rejects while a store can't be read: what it holds might be paid a second time. */
export async function openShelves(): Promise<void> {
  const loads = shelves.map((shelf) => shelf.whenLoaded(LONGEST_LOAD_MS));
  if ((await Promise.all(loads)).includes(false)) throw new TransferNotSaved();
}

let joined: { parts: (readonly KeptTransfer[])[]; all: readonly KeptTransfer[] } | undefined;

/** The same list until something changes. */
export function keptTransfers(): readonly KeptTransfer[] {
  const parts = shelves.map((shelf) => shelf.all());
  const isSame =
    joined?.parts.length === parts.length && parts.every((part, i) => part === joined!.parts[i]);
  if (!isSame) joined = { parts, all: parts.flat() };
  return joined!.all;
}

export const findKeptTransfer = (sender: TransferSender, key: string): KeptTransfer | undefined =>
  keptTransfers().find((kept) => kept.key === key && isSameSender(kept.sender, sender));

export const shelfOf = (transfer: KeptTransfer): TransferShelf =>
  shelves.find((shelf) => shelf.all().includes(transfer)) ?? unsettledTransfers;

function subscribe(listener: () => void) {
  const ends = shelves.map((shelf) => shelf.subscribe(listener));
  return () => ends.forEach((end) => end());
}

/** Every change redraws the caller, which picks its own. */
export const useKeptTransfers = (): readonly KeptTransfer[] =>
  useSyncExternalStore(subscribe, keptTransfers, keptTransfers);
