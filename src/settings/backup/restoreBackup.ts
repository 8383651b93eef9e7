// Restores a backup to this device. Accounts are added with their keys or not at all, and never twice. Meanwhile, the
// rest of the app stays on its network. An interrupted restore can be repeated.
import { isAddedNetwork, type NetworkMode } from "@/base/config/networkModes";
import { PrivacyLevel } from "@/base/config/constants";
import { dazAccount } from "@/chain/accounts/setup/accountRecord";
import { activateAccount } from "@/chain/accounts/setup/activateAccount";
import { findStoredAccount } from "@/chain/accounts/setup/importAccount";
import { board, register, saveAccounts, saveSecrets } from "@/chain/accounts/setup/activationSteps";
import { ImportDAZAccount } from "@/chain/node/dazAccount";
import { isAddressBookChainType } from "@/contacts/chains";
import { useAddressBookStore } from "@/contacts/useAddressBookStore";
import type { UserAccount } from "@/user/accounts/account";
import { freeNames, isNameTaken } from "@/user/accounts/accountName";
import { useUserStore } from "@/user/accounts/useUserStore";
import { hasKeys } from "@/user/secrets/accountSecrets";
import type { BackupAccount, BackupPayload } from "./backupFormat";
import { backupLevel, backupNetworkMode, mergeAccounts } from "./backupRecords";

const isKnownNetwork = (networkMode: NetworkMode): boolean =>
  !isAddedNetwork(networkMode) ||
  useUserStore.getState().customizedNetworks.some(({ name }) => name === networkMode);

/** Wallets on other chains are stored by account name, so the name must be free on every network. */
function freeNameFor(wanted: unknown, { kelvAddress, shortAddress }: UserAccount): string {
  const { accounts } = useUserStore.getState();
  const ending = (kelvAddress || shortAddress || "").slice(-4);
  const name = typeof wanted === "string" && wanted !== "" ? wanted : ending;
  const [free = name] = [name, `${name} (${ending})`].filter((one) => !isNameTaken(one, accounts));
  return isNameTaken(free, accounts) ? freeNames(name, 1, accounts)[0]! : free;
}

type Restored = { kind: "restored" | "present"; account: UserAccount };

export async function restoreBackupAccount(record: BackupAccount): Promise<Restored> {
  const networkMode = backupNetworkMode(record);
  if (!isKnownNetwork(networkMode))
    throw new Error("The backup's network hasn't been added on this device");
  const privacyLevel = backupLevel(record);
  const generated = await ImportDAZAccount(
    {
      mnemonic: record.mnemonic,
      includeFullPrivacyAddress: privacyLevel === PrivacyLevel.fullPrivacy,
      privacyLevel,
    },
    networkMode,
  );
  const made = dazAccount(generated, { name: "", networkMode, privacyLevel });
  const copy = findStoredAccount(made);
  if (copy && hasKeys(copy)) return { kind: "present", account: copy };
  const account = { ...made, name: copy?.name ?? freeNameFor(record.name, made) };
  await activateAccount(account, {
    board: board({ isBrandNewAccount: false }),
    register,
    saveSecrets,
    store: (one) => saveAccounts([one]),
  });
  return { kind: "restored", account };
}

const ADDRESS_BOOK_TIMEOUT_MS = 5000;

/** Saves the backup's new contacts, and returns how many there were. Existing contacts are never changed. */
export async function mergeBackupContacts({ addressBook = [] }: BackupPayload): Promise<number> {
  if (addressBook.length === 0) return 0;
  const { persist } = useAddressBookStore;
  if (!(await persist.whenLoaded(ADDRESS_BOOK_TIMEOUT_MS)))
    throw new Error("The address book couldn't be loaded");
  const { saveContact } = useAddressBookStore.getState();
  const { currentAccountNetworkMode } = useUserStore.getState();
  let saved = 0;
  for (const { chainType, networkMode, contacts } of addressBook) {
    if (!isAddressBookChainType(chainType)) continue;
    for (const { nickname, address, note } of contacts) {
      const contact = { nickname, address, note };
      const outcome = saveContact(contact, chainType, networkMode || currentAccountNetworkMode);
      if (outcome === "saved") saved += 1;
    }
  }
  await persist.flush();
  return saved;
}

export type RestoreOutcome = {
  /** The first account that's new on this device or got its keys back. */
  firstRestored?: UserAccount;
  /** Names of accounts that were already on this device. */
  skipped: string[];
  failed: string[];
  contactsSaved: number;
  haveContactsFailed: boolean;
};

type Progress = { current: number; total: number };

/** Restores one account after another. If one fails, the others continue. None of them becomes the current account. */
export async function restoreBackup(
  payload: BackupPayload,
  onProgress: (progress: Progress) => void,
): Promise<RestoreOutcome> {
  const { toAdd, skipped } = mergeAccounts(useUserStore.getState().accounts, payload.accounts);
  const failed: string[] = [];
  let firstRestored: UserAccount | undefined;
  for (const [index, record] of toAdd.entries()) {
    onProgress({ current: index + 1, total: toAdd.length });
    try {
      const { kind, account } = await restoreBackupAccount(record);
      if (kind === "present") skipped.push(account.name);
      else firstRestored ??= account;
    } catch {
      // The error isn't reported, since it may quote the request, which contains the recovery phrase.
      failed.push(String(record.name ?? ""));
    }
  }
  try {
    const contactsSaved = await mergeBackupContacts(payload);
    return { firstRestored, skipped, failed, contactsSaved, haveContactsFailed: false };
  } catch {
    return { firstRestored, skipped, failed, contactsSaved: 0, haveContactsFailed: true };
  }
}
