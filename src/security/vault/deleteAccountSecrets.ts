import { entryOf } from "@/base/collections/entriesByName";
import { storage } from "@/base/storage/storage";
import {
  accountIdentity,
  accountNetworkMode,
  isDAZAccount,
  type UserAccount,
} from "@/user/accounts/account";
import { belongsTo, type AccountListener } from "@/user/accounts/accountListeners";
import { useVexaStore, type VexaAccount } from "@/user/layer2/useVexaStore";
import type { OtherAssetsAccount } from "@/user/otherAssets/otherAssetsAccount";
import { otherAssetsAccountOf } from "@/user/otherAssets/useOtherAssetsStore";
import {
  kelvSecretId,
  legacySecretId,
  otherAssetsSecretId,
  vexaSecretId,
} from "@/user/secrets/accountSecrets";
import { unmarkInVault } from "@/user/secrets/vaultIds";
import { secretHolders } from "./secretHolders";
import { withVault } from "./secureVault";

/** An upgrade gave the account another address; its record from before lies under the old one. */
const identitiesOf = (account: UserAccount): string[] => {
  const former = isDAZAccount(account) && account.pseudonymShortAddressLegacy;
  return former ? [accountIdentity(account), former] : [accountIdentity(account)];
};

const PENDING_DELETIONS_KEY = "secure-vault:deletions";
/** The records that are being deleted. Their account is in no list any more: nobody else would ever look for them. */
const pendingDeletions = new Set<string>();

const savePendingDeletions = (): Promise<void> =>
  (pendingDeletions.size > 0
    ? storage.setItem(PENDING_DELETIONS_KEY, JSON.stringify([...pendingDeletions]))
    : storage.removeItem(PENDING_DELETIONS_KEY)
  ).catch(() => undefined);

async function deleteRecords(ids: readonly string[]): Promise<void> {
  if (ids.length === 0) return;
  for (const id of ids) pendingDeletions.add(id);
  // Begun before the stores write that the account is gone.
  const saved = savePendingDeletions();
  await withVault(async (vault) => {
    const needed = new Set(secretHolders().map(({ id }) => id));
    for (const id of ids) {
      if (!needed.has(id)) {
        unmarkInVault(id);
        try {
          await vault.delete(id);
        } catch {
          // It stays noted for the next start.
          continue;
        }
      }
      pendingDeletions.delete(id);
    }
  });
  await saved;
  await savePendingDeletions();
}

/**
 * Removes what the vault holds for an account and for its entries in the other two stores. `keep`: another
 * account stands for the same one. Whatever an entry that stays still needs stays too: accounts of one phrase
 * share their keys on the other chains. Never rejects.
 */
export async function deleteAccountSecrets(
  account: UserAccount,
  vexaAccount: VexaAccount | undefined,
  otherAssetsAccount: OtherAssetsAccount | undefined,
  secretsShared: boolean,
): Promise<void> {
  const networkMode = accountNetworkMode(account);
  const ids = [
    ...(secretsShared ? [] : identitiesOf(account)).flatMap((identity) => [
      kelvSecretId(networkMode, identity),
      legacySecretId(networkMode, identity),
    ]),
    ...(vexaAccount ? [vexaSecretId(vexaAccount.networkMode, vexaAccount.address)] : []),
    ...Object.values(otherAssetsAccount?.networks ?? {}).map(({ address }) =>
      otherAssetsSecretId(otherAssetsAccount?.networkMode, address),
    ),
  ];
  await deleteRecords(ids);
}

/** Ends the deletions that the app was closed in the middle of, or that the vault has refused. */
export async function finishDeletions(): Promise<void> {
  const text = await storage.getItem(PENDING_DELETIONS_KEY);
  if (text) await deleteRecords(JSON.parse(text) as string[]);
}

/** Runs before the two stores drop their entries. */
export const secretsListener: AccountListener = {
  warning: "Failed to delete account secrets",
  onDelete: (event) => {
    const own = <T extends { networkMode?: string }>(entry: T | undefined) =>
      entry && belongsTo(event, entry) ? entry : undefined;
    return deleteAccountSecrets(
      event.account,
      own(entryOf(useVexaStore.getState().accounts, event.account.name)),
      own(otherAssetsAccountOf(event.account.name)),
      event.secretsShared,
    );
  },
};
