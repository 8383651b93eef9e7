// Reads and writes the backup folder, which has its own files for each network mode.
import { fieldsOf } from "@/base/validation/fieldsOf";
import { DEFAULT_NETWORK_MODE, type NetworkMode } from "@/base/config/networkModes";
import { base64ToBytes } from "@/base/encoding/base64";
import { getCachedAutoBackupKey } from "./autoBackupKey";
import {
  BACKUP_VERSION,
  backupError,
  decryptBackup,
  encryptBackup,
  encryptBackupWithKey,
  type BackupAccount,
  type BackupAddressBookBucket,
  type BackupEnvelope,
  type BackupPayload,
} from "./backupFormat";
import { cloudFolder, deriveKeyNative } from "./cloudFolder";
import { useICloudBackupStore } from "./useICloudBackupStore";

const READ_TIMEOUT_MS = 30_000;
/** The file of the first versions, shared by all network modes. It's read and deleted, but never written. */
const LEGACY_FILE = "norvane-wallet.backup";

/**
 * A backup is found by its name alone, so changing this pattern would leave existing files behind.
 * The test network's manual file, for example, is `norvane-wallet-TEST_NET_2.backup`.
 */
export const backupFileName = (networkMode: NetworkMode) => `norvane-wallet-${networkMode}.backup`;
export const autoBackupFileName = (networkMode: NetworkMode) =>
  `norvane-wallet-${networkMode}-auto.backup`;

/**
 * The discover functions return null instead of this if the folder couldn't be searched, which
 * differs from a search that found nothing.
 */
type Discovery = { exists: boolean; createdAt: string | null };
export type BackupInspection = { exists: boolean; createdAt: string | null; encrypted: boolean };
export type BackupInspections = { auto: BackupInspection; manual: BackupInspection };

/**
 * Returned by reference from several places, so callers mustn't change it.
 */
const ABSENT: BackupInspection = { exists: false, createdAt: null, encrypted: false };

export const isCloudAvailable = (): Promise<boolean> =>
  cloudFolder()
    .isCloudAvailable()
    .catch(() => false);

/**
 * The network's own file wins, and the legacy one is looked up only if that is absent. An error in
 * either lookup gives null.
 */
export async function discoverBackup(networkMode: NetworkMode): Promise<Discovery | null> {
  try {
    const manual = await cloudFolder().discoverBackup(backupFileName(networkMode));
    return manual.exists ? manual : await cloudFolder().discoverBackup(LEGACY_FILE);
  } catch {
    return null;
  }
}

export const discoverAutoBackup = (networkMode: NetworkMode): Promise<Discovery | null> =>
  cloudFolder()
    .discoverBackup(autoBackupFileName(networkMode))
    .catch(() => null);

/**
 * A failed read and a missing file both become null, so the callers treat them alike.
 */
const readText = (name: string, timeout: number): Promise<string | null> =>
  cloudFolder()
    .readBackup(name, timeout)
    .catch(() => null);

/**
 * Tries the same order as `discoverBackup`. The timeout applies to each read separately, so
 * falling back to the legacy file can take up to twice as long.
 */
const readManualText = async (networkMode: NetworkMode, timeout: number) =>
  (await readText(backupFileName(networkMode), timeout)) ?? (await readText(LEGACY_FILE, timeout));

/** Reads the file's unencrypted header. */
function inspectRaw(text: string | null): BackupInspection {
  // Only the exact value "none" means unencrypted, because a file may lack a cipher name and still
  // be encrypted. So "{}" gives a backup that exists, has no date and is encrypted. Text that
  // isn't JSON counts as no backup.
  try {
    const envelope: unknown = text === null ? null : JSON.parse(text);
    if (envelope === null) return ABSENT;
    const { createdAt, encryption } = fieldsOf(envelope);
    return {
      exists: true,
      createdAt: typeof createdAt === "string" ? createdAt : null,
      encrypted: encryption !== "none",
    };
  } catch {
    return ABSENT;
  }
}

export const inspectBackup = async (
  networkMode: NetworkMode,
  timeout = READ_TIMEOUT_MS,
): Promise<BackupInspection> => inspectRaw(await readManualText(networkMode, timeout));

export async function inspectAllBackups(
  networkMode: NetworkMode,
  timeout = READ_TIMEOUT_MS,
): Promise<BackupInspections> {
  // The two searches run side by side, and only files that were found are then read. A search that
  // failed gives the same result as an absent file.
  const [auto, manual] = await Promise.all([
    discoverAutoBackup(networkMode),
    discoverBackup(networkMode),
  ]);
  return {
    auto: auto?.exists
      ? inspectRaw(await readText(autoBackupFileName(networkMode), timeout))
      : ABSENT,
    manual: manual?.exists ? await inspectBackup(networkMode, timeout) : ABSENT,
  };
}

const decrypt = (envelope: BackupEnvelope, password: string | null) =>
  decryptBackup(envelope, password, { deriveKey: deriveKeyNative });

export async function readBackup(
  password: string | null,
  networkMode: NetworkMode,
  timeout = READ_TIMEOUT_MS,
): Promise<BackupPayload> {
  const text = await readManualText(networkMode, timeout);
  if (text === null) throw backupError("BACKUP_NOT_FOUND");
  return decrypt(JSON.parse(text) as BackupEnvelope, password);
}

/**
 * Unlike `readBackup`, this takes the network mode first, because the password is optional.
 * Without one, only an unencrypted file opens. The cached key isn't tried, so the caller has to
 * ask the user for the password.
 */
export async function readAutoBackup(
  networkMode: NetworkMode,
  password: string | null = null,
  timeout = READ_TIMEOUT_MS,
): Promise<BackupPayload> {
  const text = await readText(autoBackupFileName(networkMode), timeout);
  if (text === null) throw backupError("BACKUP_NOT_FOUND");
  const envelope = JSON.parse(text) as BackupEnvelope;
  // Checked here so that the caller gets a clear code before any decryption starts.
  if (envelope.encryption !== "none" && !password) throw backupError("PASSWORD_REQUIRED");
  return decrypt(envelope, password);
}

export async function writeBackup(
  accounts: BackupAccount[],
  password: string | null,
  createdAt: string,
  networkMode: NetworkMode,
): Promise<void> {
  const payload = { version: BACKUP_VERSION, createdAt, accounts };
  // Encryption finishes before the folder is touched, so if it fails, an existing backup stays as
  // it was.
  const envelope = await encryptBackup(payload, password, { deriveKey: deriveKeyNative });
  await cloudFolder().writeBackup(backupFileName(networkMode), JSON.stringify(envelope));
}

/** Encrypts with the key of the latest backup password. */
export async function writeAutoBackup(
  accounts: BackupAccount[],
  addressBook: BackupAddressBookBucket[],
  createdAt: string,
  networkMode: NetworkMode,
): Promise<void> {
  // The salt and count go into the file with the encrypted data, so that the password alone can
  // derive the key again later. They must be the ones the key was made with, which
  // `getCachedAutoBackupKey` checks.
  const { autoBackupSalt, autoBackupKdfIterations } = useICloudBackupStore.getState();
  const key = autoBackupSalt ? await getCachedAutoBackupKey() : null;
  if (!autoBackupSalt || !key) throw backupError("BACKUP_PASSWORD_REQUIRED");
  try {
    // An empty address book leaves the field out altogether, because spreading `false` adds
    // nothing.
    const payload: BackupPayload = {
      version: BACKUP_VERSION,
      createdAt,
      accounts,
      ...(addressBook.length > 0 && { addressBook }),
    };
    const salt = base64ToBytes(autoBackupSalt);
    const envelope = await encryptBackupWithKey(payload, key, salt, autoBackupKdfIterations);
    await cloudFolder().writeBackup(autoBackupFileName(networkMode), JSON.stringify(envelope));
  } finally {
    // `getCachedAutoBackupKey` hands over a fresh copy of the key, so this function has to wipe
    // it, also when encrypting or writing fails.
    key.fill(0);
  }
}

export const deleteAutoBackup = (networkMode: NetworkMode): Promise<void> =>
  cloudFolder().deleteBackup(autoBackupFileName(networkMode));

/** The legacy file may be the only backup of a mainnet recovery phrase, so other networks don't delete it. */
export async function deleteBackup(networkMode: NetworkMode): Promise<void> {
  // The deletions run one after another, and the first failure stops the rest and reaches the
  // caller. The legacy file comes last, so it's still there if one of the network's own files
  // couldn't be deleted.
  await cloudFolder().deleteBackup(backupFileName(networkMode));
  await deleteAutoBackup(networkMode);
  if (networkMode === DEFAULT_NETWORK_MODE.MAIN_NET) await cloudFolder().deleteBackup(LEGACY_FILE);
}
