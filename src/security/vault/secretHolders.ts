// A common interface to everything that holds an account's secrets: the accounts, their layer-2 accounts, and their
// wallets on the other chains. Accounts with the same phrase share the records of their layer-2 accounts and wallets,
// but no record belongs to two stores.
import { mapEntries } from "@/base/collections/entriesByName";
import type { Persistence } from "@/base/storage/persistedStore";
import { accountIdentity } from "@/user/accounts/account";
import { useUserStore } from "@/user/accounts/useUserStore";
import { useVexaStore } from "@/user/layer2/useVexaStore";
import { useOtherAssetsStore } from "@/user/otherAssets/useOtherAssetsStore";
import {
  accountSecretRecord,
  accountSecretId,
  privateKeyRecord,
  otherAssetsSecretId,
  vexaSecretId,
  withAccountSecrets,
  withPrivateKey,
  type KeyHolder,
  type SecretRecord,
} from "@/user/secrets/accountSecrets";
import { markInVault } from "@/user/secrets/vaultIds";

type SecretHolder = {
  /** The ID of its record in the vault. */
  id: string;
  /** Identifies the account or wallet when its keys are missing. */
  name: string;
  /**
   * The secrets that the stores hold for this record, in the vault's format, or undefined if they hold none. Several
   * entries can share a record, and one of them may have a key that the others lack.
   */
  record: SecretRecord | undefined;
};

export type SecretStore = {
  persist: Persistence;
  holders(): SecretHolder[];
  /** Adds the secrets to the store's entries, by record ID. */
  restore(secretsOf: (id: string) => object): void;
};

const keyHolder = (name: string, id: string, holder: KeyHolder): SecretHolder[] =>
  holder.address ? [{ id, name, record: privateKeyRecord(holder) }] : [];

export const SECRET_STORES: readonly SecretStore[] = [
  {
    persist: useUserStore.persist,
    holders: () =>
      useUserStore
        .getState()
        .accounts.filter((account) => accountIdentity(account))
        .map((account) => ({
          id: accountSecretId(account),
          name: account.name,
          record: accountSecretRecord(account),
        })),
    restore: (secretsOf) =>
      useUserStore.setState(({ accounts }) => ({
        accounts: accounts.map((account) =>
          withAccountSecrets(account, secretsOf(accountSecretId(account))),
        ),
      })),
  },
  {
    persist: useVexaStore.persist,
    holders: () =>
      Object.entries(useVexaStore.getState().accounts).flatMap(([name, entry]) =>
        keyHolder(name, vexaSecretId(entry.networkMode, entry.address), entry),
      ),
    restore: (secretsOf) =>
      useVexaStore.setState(({ accounts }) => ({
        accounts: mapEntries(accounts, (entry) =>
          withPrivateKey(entry, secretsOf(vexaSecretId(entry.networkMode, entry.address))),
        ),
      })),
  },
  {
    persist: useOtherAssetsStore.persist,
    holders: () =>
      Object.entries(useOtherAssetsStore.getState().accounts).flatMap(
        ([name, { networkMode, networks }]) =>
          Object.entries(networks).flatMap(([network, wallet]) =>
            keyHolder(
              `${name}:${network}`,
              otherAssetsSecretId(networkMode, wallet.address),
              wallet,
            ),
          ),
      ),
    restore: (secretsOf) =>
      useOtherAssetsStore.setState(({ accounts }) => ({
        accounts: mapEntries(accounts, (entry) => ({
          ...entry,
          networks: mapEntries(entry.networks, (wallet) =>
            withPrivateKey(
              wallet,
              secretsOf(otherAssetsSecretId(entry.networkMode, wallet.address)),
            ),
          ),
        })),
      })),
  },
];

/** Returns false if some store hasn't loaded within `timeout`. */
export async function waitForSecretStores(timeout?: number): Promise<boolean> {
  const loaded = await Promise.all(SECRET_STORES.map(({ persist }) => persist.whenLoaded(timeout)));
  return loaded.every(Boolean);
}

/** Resolves once the current state of all these stores has been saved. */
export const flushSecretStores = (): Promise<unknown> =>
  Promise.all(SECRET_STORES.map(({ persist }) => persist.flush()));

export function onSecretHoldersChanged(listener: () => void): void {
  for (const store of [useUserStore, useVexaStore, useOtherAssetsStore] as const) {
    store.subscribe((state: { accounts: unknown }, previous: { accounts: unknown }) => {
      if (state.accounts !== previous.accounts) listener();
    });
  }
}

export function secretHolders(stores = SECRET_STORES): SecretHolder[] {
  const holders = stores.flatMap((store) => store.holders());
  const merged = new Map<string, SecretRecord>();
  for (const { id, record } of holders) {
    if (record) merged.set(id, { ...merged.get(id), ...record });
  }
  return holders.map((holder) => ({ ...holder, record: merged.get(holder.id) }));
}

/**
 * Adds the vault's records to the store's current entries, and keeps secrets that only the store has: accounts from
 * older versions have some keys only under another field's name.
 */
export function restoreSecrets(store: SecretStore, records: ReadonlyMap<string, object>): void {
  // Mark the records before changing the store, since every change makes the store save itself. A record that lacks a
  // secret that the store still has isn't marked, so that `persistSecretsFromState` adds the secret to it.
  const secrets = new Map<string, object>();
  for (const { id, record = {} } of secretHolders([store])) {
    const stored = records.get(id);
    if (stored && Object.keys(record).every((field) => Object.hasOwn(stored, field)))
      markInVault(id);
    secrets.set(id, { ...record, ...stored });
  }
  store.restore((id) => secrets.get(id) ?? {});
}
