// Brings secrets into the vault. Each is read back before it counts as kept: from then on the stores leave it
// out of their texts.
import { createSerialQueue } from "@/base/async/serialQueue";
import type { UserAccount } from "@/user/accounts/account";
import type { VexaAccount } from "@/user/layer2/useVexaStore";
import type { OtherAssetsAccount } from "@/user/otherAssets/otherAssetsAccount";
import {
  accountRecord,
  accountSecretId,
  keyRecord,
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

const save = async (id: string, record: SecretRecord | undefined) => {
  if (record) await withVault((vault) => putVerified(vault, id, record));
};

// Whoever makes an account or a key waits for its `save...` before the entry goes into its store. A failure
// ends the flow: an account whose keys could be lost is not taken in.

export const saveAccountSecrets = (account: UserAccount): Promise<void> =>
  save(accountSecretId(account), accountRecord(account));

export const saveVexaSecret = (entry: VexaAccount): Promise<void> =>
  save(vexaSecretId(entry.networkMode, entry.address), keyRecord(entry));

export async function saveOtherAssetsSecrets(entry: OtherAssetsAccount): Promise<void> {
  for (const wallet of Object.values(entry.networks)) {
    if (!wallet.address) continue;
    await save(otherAssetsSecretId(entry.networkMode, wallet.address), keyRecord(wallet));
  }
}

/** One record at a time, and each from what the stores hold in its turn: a deleted account is not there any more. */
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
 * Moves every secret that only the stores hold into the vault. Ends when all that stood there at the call has
 * been tried; rejects with the first failure, which has kept no other secret back.
 */
export function persistSecretsFromState(): Promise<void> {
  queuedRun ??= inTurn(() => {
    queuedRun = undefined;
    return moveSecrets();
  });
  return queuedRun;
}
