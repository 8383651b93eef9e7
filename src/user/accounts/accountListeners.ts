import { DEFAULT_NETWORK_MODE } from "@/base/config/networkModes";
import type { Persistence } from "@/base/storage/persistedStore";
import type { UserAccount } from "./account";

export type AccountEvent = {
  /** The account before the change. */
  account: UserAccount;
  networkMode: string;
  /**
   * True if an account in another network mode has the same name. Then only entries of `networkMode` belong to this
   * account.
   */
  nameShared: boolean;
};

/**
 * Whether an entry under the account's name belongs to it, and not to an account with the same name in another network
 * mode.
 */
export const belongsTo = (
  { nameShared, networkMode }: AccountEvent,
  entry: { networkMode?: string },
): boolean => !nameShared || (entry.networkMode || DEFAULT_NETWORK_MODE.MAIN_NET) === networkMode;

/** For code that stores something under an account's name, and must delete or rename it along with the account. */
export type AccountListener = {
  /** `secretsShared` is true if another record stands for the same account. Its secrets must then stay in the vault. */
  onDelete?: (gone: AccountEvent & { secretsShared: boolean }) => void | Promise<void>;
  /** Must not change anything if the entries have already been renamed. */
  onRename?: (renamed: AccountEvent & { newName: string }) => void;
  /** The stores that a rename changes. */
  stores?: readonly Pick<Persistence, "whenLoaded" | "flush">[];
  /** The start of the console warning if the listener fails. The account is deleted or renamed anyway. */
  warning: string;
};

let listeners: readonly AccountListener[] = [];

export const listenerStores = () => listeners.flatMap(({ stores = [] }) => stores);

/**
 * Called at startup with the listeners in the order they run. That way, the accounts don't depend on the stores that
 * listen for their changes.
 */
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
 * Call this before an account gets a name that no other account has. Otherwise, anything that an interrupted deletion
 * or rename left under that name would seem to belong to the account, and money would go to addresses that its phrase
 * can't unlock.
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
