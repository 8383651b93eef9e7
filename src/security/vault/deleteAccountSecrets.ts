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

/** An upgrade changes an account's address. The record from before the upgrade is still stored under the old one. */
const identitiesOf = (account: UserAccount): string[] => {
  const former = isDAZAccount(account) && account.pseudonymShortAddressLegacy;
  return former ? [accountIdentity(account), former] : [accountIdentity(account)];
};

const PENDING_DELETIONS_KEY = "secure-vault:deletions";
/**
 * The IDs of records being deleted. Their accounts are already gone from the stores, so nothing else would ever find
 * these records.
 */
const pendingDeletions = new Set<string>();

const savePendingDeletions = (): Promise<void> =>
  (pendingDeletions.size > 0
    ? storage.setItem(PENDING_DELETIONS_KEY, JSON.stringify([...pendingDeletions]))
    : storage.removeItem(PENDING_DELETIONS_KEY)
  ).catch(() => undefined);

async function deleteRecords(ids: readonly string[]): Promise<void> {
  if (ids.length === 0) return;
  for (const id of ids) pendingDeletions.add(id);
  // Must start before the stores save that the account is gone. Otherwise, closing the app in between would leave the
  // records behind.
  const saved = savePendingDeletions();
  await withVault(async (vault) => {
    const needed = new Set(secretHolders().map(({ id }) => id));
    for (const id of ids) {
      if (!needed.has(id)) {
        unmarkInVault(id);
        try {
          await vault.delete(id);
        } catch {
          // The ID stays in the list, so the next startup tries again.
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
 * Deletes the vault's records of an account, its layer-2 account, and its wallets on other chains. Records that a
 * remaining account still needs are kept, since accounts with the same phrase share their keys on the other chains. If
 * `secretsShared` is true, the account's own records are kept too. Never rejects.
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

/** Finishes deletions that were interrupted when the app closed, or that the vault refused. */
export async function finishDeletions(): Promise<void> {
  const text = await storage.getItem(PENDING_DELETIONS_KEY);
  if (text) await deleteRecords(JSON.parse(text) as string[]);
}

/** Must run before the layer-2 and other-chain stores remove their entries. */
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
