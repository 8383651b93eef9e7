// The format of accounts and contacts in a backup.
import { inferPrivacyLevelFromAddress } from "@/base/addresses/addresses";
import { PrivacyLevel } from "@/base/config/constants";
import { DEFAULT_NETWORK_MODE, type NetworkMode } from "@/base/config/networkModes";
import type { AddressBookBucket } from "@/contacts/addressBook";
import { accountNetworkMode, type DAZAccount, type UserAccount } from "@/user/accounts/account";
import type { BackupAccount, BackupAddressBookBucket } from "./backupFormat";

type AccountWithPhrase = DAZAccount & { mnemonic: string[] };

/** An account whose recovery phrase is available. */
export const isDaz = (account: UserAccount): account is AccountWithPhrase =>
  "detectorRootKey" in account && "mnemonic" in account && Array.isArray(account.mnemonic);

/**
 * The first identifier that isn't empty is used, followed by "|" and the network mode, for example
 * "kel01007abc|TEST_NET_2". The same address on two networks therefore gives two keys. The
 * migration in useICloudBackupStore relies on the network mode coming last.
 */
export const backupAccountKey = (account: UserAccount): string =>
  `${account.kelvAddress || account.userID || account.shortAddress || account.name}|${accountNetworkMode(account)}`;

/**
 * An account without a saved level is judged by its address, and counts as a pseudonym if that
 * yields nothing either. Writing and comparing both use this, so an old account without a level
 * can still match its own backup.
 */
const levelOf = ({ privacyLevel, shortAddress = "" }: DAZAccount): PrivacyLevel =>
  privacyLevel || inferPrivacyLevelFromAddress(shortAddress) || PrivacyLevel.pseudonym;

/**
 * Accounts without a recovery phrase are left out silently, so the result can be shorter than the
 * input. The phrase arrays are shared with the accounts, so don't change them in place.
 */
export const toBackupAccounts = (accounts: readonly UserAccount[]): BackupAccount[] =>
  accounts.filter(isDaz).map((account) => ({
    accountType: "DAZ",
    name: account.name,
    ...(account.networkMode && { networkMode: account.networkMode }),
    privacyLevel: levelOf(account),
    mnemonic: account.mnemonic,
  }));

export const toBackupAddressBook = (
  books: readonly AddressBookBucket[],
  networkMode: NetworkMode,
): BackupAddressBookBucket[] =>
  books
    .filter((book) => book.networkMode === networkMode && book.contacts.length > 0)
    .map(({ chainType, contacts }) => ({
      chainType,
      networkMode,
      contacts: contacts.map(({ nickname, address, note }) => ({
        nickname,
        address,
        ...(note && { note }),
      })),
    }));

export const backupNetworkMode = ({ networkMode }: BackupAccount): NetworkMode =>
  networkMode || DEFAULT_NETWORK_MODE.MAIN_NET;

/**
 * Anything but full privacy, including a missing or unknown level in the file, is read as a
 * pseudonym.
 */
export const backupLevel = ({ privacyLevel }: BackupAccount): PrivacyLevel =>
  privacyLevel === PrivacyLevel.fullPrivacy ? PrivacyLevel.fullPrivacy : PrivacyLevel.pseudonym;

/** The accounts that a backup adds to the device, and the names of those that are already there. */
export function mergeAccounts(
  existing: readonly UserAccount[],
  backup: readonly BackupAccount[],
): { toAdd: BackupAccount[]; skipped: string[] } {
  // An account that has lost its phrase isn't matched here. Its record lands in `toAdd`, which
  // gives `restoreBackupAccount` the chance to return its keys.
  const known = existing.filter(isDaz);
  const toAdd: BackupAccount[] = [];
  const skipped: string[] = [];
  for (const record of backup) {
    // The same phrase on another network or with another level is a different account. Records
    // aren't compared with each other, so one that's in the file twice is added to `toAdd` twice;
    // `restoreBackupAccount` finds the second copy.
    const copy = known.find(
      (account) =>
        accountNetworkMode(account) === backupNetworkMode(record) &&
        levelOf(account) === backupLevel(record) &&
        account.mnemonic.join(" ") === record.mnemonic.join(" "),
    );
    if (copy) skipped.push(copy.name);
    else toAdd.push(record);
  }
  return { toAdd, skipped };
}
