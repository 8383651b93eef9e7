// The key of the automatic backup. It's kept in the vault, so that the user enters the password only once. The password
// itself isn't stored anywhere.
import { fieldsOf } from "@/base/validation/fieldsOf";
import { base64ToBytes, bytesToBase64 } from "@/base/encoding/base64";
import { secureVault } from "@/security/vault/secureVault";
import { backupError, deriveKeyJs, randomBackupSalt, type DeriveKey } from "./backupFormat";
import { deriveKeyNative } from "./cloudFolder";
import { useICloudBackupStore } from "./useICloudBackupStore";

export const AUTO_BACKUP_KEY_ID = "backup:auto-key";
export const AUTO_BACKUP_MIN_PASSWORD_LENGTH = 8;

/**
 * The salt and the iteration count are stored beside the key, so that a reader can tell whether it
 * matches the settings in the backup store.
 */
type AutoBackupKeyRecord = { v: 1; salt: string; iterations: number; key: string };

/**
 * If the native derivation rejects for whatever reason, the JavaScript one runs with the same
 * terms. Both must give the same key, or existing backups would no longer match.
 */
export const deriveAutoBackupKey: DeriveKey = (...terms) =>
  deriveKeyNative(...terms).catch(() => deriveKeyJs(...terms));

/**
 * The vault is written before the store. If the vault fails, the store keeps its previous salt and
 * count, and the error reaches the caller. The raw key bytes are wiped either way.
 */
export async function setAutoBackupPassword(password: string): Promise<void> {
  if (password.length < AUTO_BACKUP_MIN_PASSWORD_LENGTH) {
    throw backupError("BACKUP_PASSWORD_TOO_SHORT");
  }
  const { autoBackupKdfIterations: iterations, setAutoBackupKdf } = useICloudBackupStore.getState();
  const saltBytes = randomBackupSalt();
  const salt = bytesToBase64(saltBytes);
  const key = await deriveAutoBackupKey(password, saltBytes, iterations);
  try {
    const record: AutoBackupKeyRecord = { v: 1, salt, iterations, key: bytesToBase64(key) };
    await secureVault.put(AUTO_BACKUP_KEY_ID, record);
  } finally {
    key.fill(0);
  }
  setAutoBackupKdf(salt, iterations);
}

/** Null unless the vault's key belongs to the latest password. */
export async function getCachedAutoBackupKey(): Promise<Uint8Array | null> {
  const { autoBackupSalt, autoBackupKdfIterations } = useICloudBackupStore.getState();
  if (!autoBackupSalt) return null;
  try {
    const { salt, iterations, key } = fieldsOf(await secureVault.get(AUTO_BACKUP_KEY_ID));
    // The two places are written separately, so they can disagree. A key with another salt or
    // count would encrypt a file that its own header couldn't help to open.
    const fits = salt === autoBackupSalt && iterations === autoBackupKdfIterations;
    return fits && typeof key === "string" ? base64ToBytes(key) : null;
  } catch {
    return null;
  }
}

/**
 * Wipes the copy it received, since only its presence matters here.
 */
export async function hasCachedAutoBackupKey(): Promise<boolean> {
  const key = await getCachedAutoBackupKey();
  key?.fill(0);
  return key !== null;
}

/**
 * The salt is cleared even if the vault can't delete the key. Without a salt,
 * `getCachedAutoBackupKey` returns null, so a leftover key is no longer used.
 */
export async function clearAutoBackupPassword(): Promise<void> {
  try {
    await secureVault.delete(AUTO_BACKUP_KEY_ID);
  } finally {
    useICloudBackupStore.getState().clearAutoBackupKdf();
  }
}
