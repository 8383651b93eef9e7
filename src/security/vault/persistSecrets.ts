// Saves secrets in the vault. Each one is read back before it counts as saved. From then on, the stores leave it out of
// what they save.
import { createSerialQueue } from "@/base/async/serialQueue";
import type { UserAccount } from "@/user/accounts/account";
import type { VexaAccount } from "@/user/layer2/useVexaStore";
import type { OtherAssetsAccount } from "@/user/otherAssets/otherAssetsAccount";
import {
  accountSecretRecord,
  accountSecretId,
  privateKeyRecord,
  otherAssetsSecretId,
  vexaSecretId,
  type SecretRecord,
} from "@/user/secrets/accountSecrets";
import { isInVault, markInVault } from "@/user/secrets/vaultIds";
import { flushSecretStores, secretHolders } from "./secretHolders";
import { withVault, type Vault } from "./secureVault";

async function putVerified(vault: Vault, id: string, record: SecretRecord): Promise<void> {
  await vault.put(id, record);
  const stored = await vault.get(id);
  if (stored === null) throw new Error(`Vault verification failed for ${id}`);
  if (JSON.stringify(stored) !== JSON.stringify(record)) {
    throw new Error(`Vault verification mismatch for ${id}`);
  }
  markInVault(id);
}

// Code that creates an account or a key must save it here before adding the entry to its store. If saving fails, the
// entry must not be added, since its keys could be lost.

export async function saveAccountSecrets(account: UserAccount): Promise<void> {
  const record = accountSecretRecord(account);
  if (record) await withVault((vault) => putVerified(vault, accountSecretId(account), record));
}

type KeyRecord = { id: string; record: SecretRecord | undefined };

/**
 * Saves the keys, then calls `addEntry`, which adds their entry to its store and returns whether it did. Nothing else
 * can use the vault in between: a deletion could remove the keys because no entry needs them yet, and the store would
 * then save them unencrypted. `addEntry` can't be asynchronous, since waiting for the vault there would deadlock.
 */
const saveKeys = (records: readonly KeyRecord[], addEntry?: () => boolean) =>
  withVault(async (vault) => {
    for (const { id, record } of records) if (record) await putVerified(vault, id, record);
    return addEntry?.();
  });

export const saveVexaSecret = (entry: VexaAccount, addEntry?: () => boolean) =>
  saveKeys(
    [{ id: vexaSecretId(entry.networkMode, entry.address), record: privateKeyRecord(entry) }],
    addEntry,
  );

export function saveOtherAssetsSecrets(entry: OtherAssetsAccount, addEntry?: () => boolean) {
  const wallets = Object.values(entry.networks).filter(({ address }) => address);
  const records = wallets.map((wallet) => ({
    id: otherAssetsSecretId(entry.networkMode, wallet.address),
    record: privateKeyRecord(wallet),
  }));
  return saveKeys(records, addEntry);
}

/**
 * Moves one record at a time, and reads the stores again before each one, since an account may have been deleted in the
 * meantime.
 */
async function moveSecrets(): Promise<void> {
  const failures = new Map<string, unknown>();
  let hasMoved = false;
  const moveNext = () =>
    withVault(async (vault) => {
      const next = secretHolders().find(
        ({ id, record }) => record && !isInVault(id) && !failures.has(id),
      );
      if (!next?.record) return false;
      try {
        await putVerified(vault, next.id, next.record);
        hasMoved = true;
      } catch (error) {
        failures.set(next.id, error);
      }
      return true;
    });
  while (await moveNext());

  if (hasMoved) await flushSecretStores();
  const [failure] = failures.values();
  if (failure) throw failure as Error;
}

const inTurn = createSerialQueue();
let queuedRun: Promise<void> | undefined;

/**
 * Moves all secrets that are only in the stores into the vault. Resolves once every secret that was there at the time
 * of the call has been tried. Rejects with the first error, but only after trying the others too.
 */
export function persistSecretsFromState(): Promise<void> {
  queuedRun ??= inTurn(() => {
    queuedRun = undefined;
    return moveSecrets();
  });
  return queuedRun;
}
