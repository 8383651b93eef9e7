import { DEFAULT_NETWORK_MODE } from "@/base/config/networkModes";
import type { Persistence } from "@/base/storage/persistedStore";
import type { UserAccount } from "./account";

export type AccountEvent = {
  /** The record as it was. */
  account: UserAccount;
  networkMode: string;
  /**
   * Another network mode has an account of the same name. Then only the entries of `networkMode` follow
   * this one; the rest belongs to the other account.
   */
  nameShared: boolean;
};

/** Whether an entry under the account's name is its own, and not that of a namesake in another network mode. */
export const belongsTo = (
  { nameShared, networkMode }: AccountEvent,
  entry: { networkMode?: string },
): boolean => !nameShared || (entry.networkMode || DEFAULT_NETWORK_MODE.MAIN_NET) === networkMode;

/** What somebody else keeps for an account and must let go, or take along, together with it. */
export type AccountListener = {
  /** `secretsShared`: another record stands for the same account, so that its vault records stay. */
  onDelete?: (gone: AccountEvent & { secretsShared: boolean }) => void | Promise<void>;
  /** Where it has followed already, nothing changes. */
  onRename?: (renamed: AccountEvent & { newName: string }) => void;
  /** What a renaming changes. */
  stores?: readonly Pick<Persistence, "whenLoaded" | "flush">[];
  /** Begins the console warning when it fails; the account is gone or renamed either way. */
  warning: string;
};

let listeners: readonly AccountListener[] = [];

export const listenerStores = () => listeners.flatMap(({ stores = [] }) => stores);

/** Handed in at start, in the order in which they run: accounts know none of these stores themselves. */
export const setAccountListeners = (list: readonly AccountListener[]): void => {
  listeners = list;
};

function run(warning: string, step: () => void | Promise<void>): void {
  const warn = (error: unknown) => console.warn(warning, String(error));
  try {
    Promise.resolve(step()).catch(warn);
  } catch (error) {
    warn(error);
  }
}

export const notifyDelete = (deleted: AccountEvent & { secretsShared: boolean }): void =>
  listeners.forEach(({ onDelete, warning }) => run(warning, () => onDelete?.(deleted)));

/**
 * For a name that no account bears. What a deletion or renaming that was cut off has left under it would pass for
 * the new account's own, and money would go to addresses that its phrase doesn't open.
 */
export const deleteLeftovers = (name: string): void =>
  notifyDelete({
    account: { name },
    networkMode: DEFAULT_NETWORK_MODE.MAIN_NET,
    nameShared: false,
    secretsShared: true,
  });

export const notifyRename = (renamed: AccountEvent & { newName: string }): void =>
  listeners.forEach(({ onRename, warning }) => run(warning, () => onRename?.(renamed)));
