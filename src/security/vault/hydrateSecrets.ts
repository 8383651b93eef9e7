import { canSign } from "@/user/secrets/accountSecrets";
import { restoreSecrets, SECRET_STORES, secretHolders, type SecretStore } from "./secretHolders";
import { withVault } from "./secureVault";

/** A phone's vault decrypts one record at a time. With too many requests at once, the last ones would time out. */
const MAX_PARALLEL_READS = 20;

/**
 * Adds the vault's secrets to the entries of a loaded store. `missing` has the names of entries whose keys are neither
 * in the vault nor in the store. A record that can't be read counts as missing and doesn't hold up the others.
 */
export const hydrateSecretsFromVault = (store: SecretStore): Promise<{ missing: string[] }> =>
  withVault(async (vault) => {
    const records = new Map<string, object>();
    const read = async (id: string) => {
      const record = await vault.get(id).catch(() => null);
      if (record && typeof record === "object") records.set(id, record);
    };
    const ids = [...new Set(secretHolders([store]).map(({ id }) => id))];
    while (ids.length > 0) await Promise.all(ids.splice(0, MAX_PARALLEL_READS).map(read));
    restoreSecrets(store, records);
    const missing = secretHolders([store]).filter(
      ({ id, record }) => !records.has(id) && !canSign(record),
    );
    return { missing: missing.map(({ name }) => name) };
  });

const RELOAD_TIMEOUT_MS = 5000;

/** Call this when the user retries after the device didn't return all data. Rejects if something is still missing. */
export async function reloadSecrets(): Promise<void> {
  const reads = SECRET_STORES.map(async (store) => {
    store.persist.retry();
    if (!(await store.persist.whenLoaded(RELOAD_TIMEOUT_MS))) throw new Error("Not loaded yet");
    const { missing } = await hydrateSecretsFromVault(store);
    if (missing.length > 0) throw new Error("Some keys are still missing from the vault");
  });
  for (const { status } of await Promise.allSettled(reads)) {
    if (status === "rejected") throw new Error("The device didn't return all saved data");
  }
}
