import { entryOf } from "@/base/collections/entriesByName";
import { storage } from "@/base/storage/storage";
import {
  accountIdentity,
  accountNetworkMode,
  isDAZAccount,
  type UserAccount,
} from "@/user/accounts/account";
import { belongsTo, type AccountFollower } from "@/user/accounts/accountFollowers";
import { useVexaStore, type VexaAccount } from "@/user/layer2/useVexaStore";
import type { OtherAssetsAccount } from "@/user/otherAssets/otherAssetsAccount";
import { otherAssetsAccountOf } from "@/user/otherAssets/useOtherAssetsStore";
import {
  kelvSecretId,
  legacySecretId,
  otherAssetsSecretId,
  vexaSecretId,
} from "@/user/secrets/accountSecrets";
import { unmarkCovered } from "@/user/secrets/coverage";
import { secretHolders } from "./secretHolders";
import { withVault } from "./secureVault";

/** An upgrade gave the account another address; its record from before lies under the old one. */
const identitiesOf = (account: UserAccount): string[] => {
  const former = isDAZAccount(account) && account.pseudonymShortAddressLegacy;
  return former ? [accountIdentity(account), former] : [accountIdentity(account)];
};

const GOING_KEY = "secure-vault:deletions";
/** The records that are being deleted. Their account is in no list any more: nobody else would ever look for them. */
const pendingDeletions = new Set<string>();

const savePendingDeletions = (): Promise<void> =>
  (pendingDeletions.size > 0
    ? storage.setItem(GOING_KEY, JSON.stringify([...pendingDeletions]))
    : storage.removeItem(GOING_KEY)
  ).catch(() => undefined);

async function deleteRecords(ids: readonly string[]): Promise<void> {
  if (ids.length === 0) return;
  for (const id of ids) pendingDeletions.add(id);
  // Begun before the stores write that the account is gone.
  const noted = savePendingDeletions();
  await withVault(async (vault) => {
    const needed = new Set(secretHolders().map(({ id }) => id));
    for (const id of ids) {
      if (!needed.has(id)) {
        unmarkCovered(id);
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
  await noted;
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
  keep: boolean,
): Promise<void> {
  const networkMode = accountNetworkMode(account);
  const ids = [
    ...(keep ? [] : identitiesOf(account)).flatMap((identity) => [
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
  const text = await storage.getItem(GOING_KEY);
  if (text) await deleteRecords(JSON.parse(text) as string[]);
}

/** Runs before the two stores drop their entries. */
export const secretsFollower: AccountFollower = {
  warning: "Failed to delete account secrets",
  onDelete: (gone) => {
    const own = <T extends { networkMode?: string }>(entry: T | undefined) =>
      entry && belongsTo(gone, entry) ? entry : undefined;
    return deleteAccountSecrets(
      gone.account,
      own(entryOf(useVexaStore.getState().accounts, gone.account.name)),
      own(otherAssetsAccountOf(gone.account.name)),
      gone.secretsShared,
    );
  },
};
