// All kept transfers of the wallet, from every repository.
import { useSyncExternalStore } from "react";
import { fetchDependency } from "@/base/dependencies/dependencies";
import {
  isSameSender,
  type KeptTransfer,
  TransferNotSavedError,
  type TransferSender,
  type TransferRepository,
} from "./keptTransfer";
import { unsettledTransfers } from "./useUnsettledTransferStore";

declare module "@/base/dependencies/dependencies" {
  interface Dependencies {
    /** The repository of the feature that doesn't use `unsettledTransfers`. */
    transferRepository: TransferRepository;
  }
}

const LOAD_TIMEOUT_MS = 5000;

const repositories: TransferRepository[] = [];
const listeners = new Set<() => void>();
const notifyListeners = () => listeners.forEach((listener) => listener());

export function addTransferRepository(repository: TransferRepository): void {
  if (repositories.includes(repository)) return;
  repositories.push(repository);
  repository.subscribe(notifyListeners);
  notifyListeners();
}
addTransferRepository(unsettledTransfers);

/** Rejects if a repository can't be loaded, since its payments might otherwise be made a second time. */
export async function loadKeptTransfers(): Promise<void> {
  // Load the feature's repository even if the feature was never opened, since its transfers also block others.
  addTransferRepository(await fetchDependency("transferRepository"));
  const loads = repositories.map((repository) => repository.whenLoaded(LOAD_TIMEOUT_MS));
  if ((await Promise.all(loads)).includes(false)) throw new TransferNotSavedError();
}

let joined: { parts: (readonly KeptTransfer[])[]; all: readonly KeptTransfer[] } | undefined;

/** Returns the same array until something changes. */
export function keptTransfers(): readonly KeptTransfer[] {
  const parts = repositories.map((repository) => repository.all());
  const isSame =
    joined?.parts.length === parts.length && parts.every((part, i) => part === joined!.parts[i]);
  if (!isSame) joined = { parts, all: parts.flat() };
  return joined!.all;
}

export const findKeptTransfer = (sender: TransferSender, key: string): KeptTransfer | undefined =>
  keptTransfers().find((kept) => kept.key === key && isSameSender(kept.sender, sender));

export const repositoryOf = (transfer: KeptTransfer): TransferRepository =>
  repositories.find((repository) => repository.all().includes(transfer)) ?? unsettledTransfers;

function subscribe(listener: () => void) {
  listeners.add(listener);
  return () => void listeners.delete(listener);
}

/** Rerenders the caller on every change to any kept transfer. */
export const useKeptTransfers = (): readonly KeptTransfer[] =>
  useSyncExternalStore(subscribe, keptTransfers, keptTransfers);
