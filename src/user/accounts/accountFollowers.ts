import { DEFAULT_NETWORK_MODE } from "@/base/config/networkModes";
import type { Persistence } from "@/base/storage/persistedStore";
import type { UserAccount } from "./account";

export type FollowedAccount = {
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
  { nameShared, networkMode }: FollowedAccount,
  entry: { networkMode?: string },
): boolean => !nameShared || (entry.networkMode || DEFAULT_NETWORK_MODE.MAIN_NET) === networkMode;

/** What somebody else keeps for an account and must let go, or take along, together with it. */
export type AccountFollower = {
  /** `secretsShared`: another record stands for the same account, so that its vault records stay. */
  onDelete?: (gone: FollowedAccount & { secretsShared: boolean }) => void | Promise<void>;
  /** Where it has followed already, nothing changes. */
  onRename?: (renamed: FollowedAccount & { newName: string }) => void;
  /** What a renaming changes. */
  stores?: readonly Pick<Persistence, "whenLoaded" | "flush">[];
  /** Begins the console warning when it fails; the account is gone or renamed either way. */
  warning: string;
};

let followers: readonly AccountFollower[] = [];

export const followingStores = () => followers.flatMap(({ stores = [] }) => stores);

/** Handed in at start, in the order in which they run: accounts know none of these stores themselves. */
export const setAccountFollowers = (list: readonly AccountFollower[]): void => {
  followers = list;
};

function run(warning: string, step: () => void | Promise<void>): void {
  const warn = (error: unknown) => console.warn(warning, String(error));
  try {
    Promise.resolve(step()).catch(warn);
  } catch (error) {
    warn(error);
  }
}

export const followDelete = (gone: FollowedAccount & { secretsShared: boolean }): void =>
  followers.forEach(({ onDelete, warning }) => run(warning, () => onDelete?.(gone)));

/**
 * For a name that no account bears. What a deletion or renaming that was cut off has left under it would pass for
 * the new account's own, and money would go to addresses that its phrase doesn't open.
 */
export const forgetLeftovers = (name: string): void =>
  followDelete({
    account: { name },
    networkMode: DEFAULT_NETWORK_MODE.MAIN_NET,
    nameShared: false,
    secretsShared: true,
  });

export const followRename = (renamed: FollowedAccount & { newName: string }): void =>
  followers.forEach(({ onRename, warning }) => run(warning, () => onRename?.(renamed)));
