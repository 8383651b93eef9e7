import { entryOf } from "@/app/base/collections/entriesByName";
import {
  accountIdentity,
  accountNetworkMode,
  isDAZAccount,
  type UserAccount,
} from "@/chain/accounts/account";
import { belongsTo, type AccountFollower } from "@/chain/accounts/accountFollowers";
import { useVexaStore, type VexaAccount } from "@/layer2/useVexaStore";
import type { OtherAssetsAccount } from "@/otherassets/store/otherAssetsAccount";
import { useOtherAssetsStore } from "@/otherassets/store/useOtherAssetsStore";
import { kelvSecretId, legacySecretId, otherAssetsSecretId, vexaSecretId } from "./accountSecrets";
import { unmarkCovered } from "./coverage";
import { secretHolders } from "./secretHolders";
import { withVault } from "./secureVault";

/** An upgrade gave the account another address; its record from before lies under the old one. */
const identitiesOf = (account: UserAccount): string[] => {
  const former = isDAZAccount(account) && account.pseudonymShortAddressLegacy;
  return former ? [accountIdentity(account), former] : [accountIdentity(account)];
};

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
  await withVault(async (vault) => {
    const needed = new Set(secretHolders().map(({ id }) => id));
    for (const id of ids.filter((one) => !needed.has(one))) {
      unmarkCovered(id);
      await vault.delete(id).catch(() => undefined);
    }
  });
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
      own(entryOf(useOtherAssetsStore.getState().accounts, gone.account.name)),
      gone.secretsShared,
    );
  },
};
