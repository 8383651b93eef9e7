// All that holds secrets of accounts, seen alike: the accounts, their layer-2 accounts, and their wallets on
// the other chains. Accounts of one phrase share the records of the latter two.
import { mapEntries } from "@/base/collections/entriesByName";
import { accountIdentity } from "@/user/accounts/account";
import { useUserStore } from "@/user/accounts/useUserStore";
import { useVexaStore } from "@/user/layer2/useVexaStore";
import { useOtherAssetsStore } from "@/user/otherAssets/useOtherAssetsStore";
import {
  accountRecord,
  accountSecretId,
  keyRecord,
  otherAssetsSecretId,
  vexaSecretId,
  withAccountSecrets,
  withKey,
  type KeyHolder,
  type SecretRecord,
} from "@/user/secrets/accountSecrets";
import { markCovered } from "@/user/secrets/coverage";

type SecretHolder = {
  /** Of its record in the vault. */
  id: string;
  /** What the user calls it. */
  name: string;
  /**
   * What the stores hold for that record, in the form of the vault; nothing when they hold no secret. Several
   * entries may stand for one record, and one of them may know a key that the others lack.
   */
  record: SecretRecord | undefined;
};

const SECRET_STORES = [useUserStore, useVexaStore, useOtherAssetsStore] as const;

/** False when they have not all loaded in that time. */
export async function secretStoresLoaded(timeout?: number): Promise<boolean> {
  const loaded = await Promise.all(SECRET_STORES.map((store) => store.persist.whenLoaded(timeout)));
  return loaded.every(Boolean);
}

/** Ends when their saved texts hold the present state. */
export const flushSecretStores = (): Promise<unknown> =>
  Promise.all(SECRET_STORES.map((store) => store.persist.flush()));

export function onSecretHoldersChanged(listener: () => void): void {
  for (const store of SECRET_STORES) {
    store.subscribe((state: { accounts: unknown }, previous: { accounts: unknown }) => {
      if (state.accounts !== previous.accounts) listener();
    });
  }
}

const keyHolder = (name: string, id: string, holder: KeyHolder): SecretHolder[] =>
  holder.address ? [{ id, name, record: keyRecord(holder) }] : [];

export function secretHolders(): SecretHolder[] {
  const accounts = useUserStore
    .getState()
    .accounts.filter((account) => accountIdentity(account))
    .map((account) => ({
      id: accountSecretId(account),
      name: account.name,
      record: accountRecord(account),
    }));
  const layer2 = Object.entries(useVexaStore.getState().accounts).flatMap(([name, entry]) =>
    keyHolder(name, vexaSecretId(entry.networkMode, entry.address), entry),
  );
  const others = Object.entries(useOtherAssetsStore.getState().accounts).flatMap(
    ([name, { networkMode, networks }]) =>
      Object.entries(networks).flatMap(([network, wallet]) =>
        keyHolder(`${name}:${network}`, otherAssetsSecretId(networkMode, wallet.address), wallet),
      ),
  );
  const holders = [...accounts, ...layer2, ...others];
  const whole = new Map<string, SecretRecord>();
  for (const { id, record } of holders) {
    if (record) whole.set(id, { ...whole.get(id), ...record });
  }
  return holders.map((holder) => ({ ...holder, record: whole.get(holder.id) }));
}

/**
 * Puts the vault's records, by their ids, into whatever the stores hold at this moment, and with them what only
 * the stores know: accounts of older versions hold some keys under their second names alone.
 */
export function restoreSecrets(records: ReadonlyMap<string, object>): void {
  // Marked before the stores change, since they write themselves on every change. A record that lacks what
  // its store still holds covers nothing: the next run completes it.
  const secrets = new Map<string, object>();
  for (const { id, record = {} } of secretHolders()) {
    const kept = records.get(id);
    if (kept && Object.keys(record).every((field) => Object.hasOwn(kept, field))) markCovered(id);
    secrets.set(id, { ...record, ...kept });
  }

  useUserStore.setState(({ accounts }) => ({
    accounts: accounts.map((account) =>
      withAccountSecrets(account, secrets.get(accountSecretId(account)) ?? {}),
    ),
  }));
  useVexaStore.setState(({ accounts }) => ({
    accounts: mapEntries(accounts, (entry) =>
      withKey(entry, secrets.get(vexaSecretId(entry.networkMode, entry.address)) ?? {}),
    ),
  }));
  useOtherAssetsStore.setState(({ accounts }) => ({
    accounts: mapEntries(accounts, (entry) => ({
      ...entry,
      networks: mapEntries(entry.networks, (wallet) =>
        withKey(wallet, secrets.get(otherAssetsSecretId(entry.networkMode, wallet.address)) ?? {}),
      ),
    })),
  }));
}
