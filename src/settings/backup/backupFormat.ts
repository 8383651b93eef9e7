// The content of a backup file. The wallet encrypts every backup that it writes: without the password, no one can read
// a recovery phrase or change the file's header unnoticed. It also reads the unencrypted files of earlier versions.
// These functions don't use any stores. If they fail, they throw an error whose message is one of the codes below.
import { gcm } from "@noble/ciphers/aes.js";
import { randomBytes } from "@noble/ciphers/utils.js";
import { pbkdf2Async } from "@noble/hashes/pbkdf2.js";
import { sha256 } from "@noble/hashes/sha2.js";
import { fieldsOf } from "@/base/validation/fieldsOf";
import { MNEMONIC_WORD_COUNTS } from "@/base/config/constants";
import { base64ToBytes, bytesToBase64 } from "@/base/encoding/base64";

export const BACKUP_VERSION = 3;
export const KDF_DEFAULT_ITERATIONS = 600_000;
/**
 * Ten times what any version has ever written. The number comes from the file, so a manipulated file could otherwise
 * keep the app busy.
 */
const KDF_MAX_ITERATIONS = 10 * KDF_DEFAULT_ITERATIONS;
export const KDF_DK_LEN = 32;
export const AES_IV_LEN = 12;
export const AES_TAG_LEN = 16;
export const BACKUP_MAX_PAYLOAD_BYTES = 65_536;
const SALT_LEN = 32;

type BackupErrorCode =
  | "BACKUP_TOO_LARGE"
  | "BACKUP_NEWER_VERSION"
  | "BACKUP_INVALID"
  | "PASSWORD_REQUIRED"
  | "DECRYPT_FAILED"
  | "BACKUP_NOT_FOUND"
  | "BACKUP_PASSWORD_REQUIRED"
  | "BACKUP_PASSWORD_TOO_SHORT";

export const backupError = (code: BackupErrorCode): Error => new Error(code);

export type BackupKdf = { algo: string; iterations: number; dkLen: number };

/** Authenticated together with the ciphertext. */
export type BackupHeader = {
  version?: number;
  createdAt?: string;
  kdf?: BackupKdf;
  salt?: string;
};

export type BackupEnvelope = BackupHeader & {
  /** Missing in some files. Those are encrypted, too. */
  encryption?: string;
  payload: string;
};

export type BackupAccount = {
  accountType: "DAZ";
  name: string;
  networkMode?: string;
  privacyLevel?: string;
  mnemonic: string[];
};

export type BackupContact = { nickname: string; address: string; note?: string };
export type BackupAddressBookBucket = {
  chainType: string;
  networkMode?: string;
  contacts: BackupContact[];
};

export type BackupPayload = {
  version: number;
  createdAt?: string;
  accounts: BackupAccount[];
  addressBook?: BackupAddressBookBucket[];
};

export type DeriveKey = (
  password: string,
  salt: Uint8Array,
  iterations: number,
) => Promise<Uint8Array>;

/** JSON without whitespace, with each object's keys sorted by their UTF-16 code units. */
export function stableStringify(value: unknown): string {
  if (Array.isArray(value)) return `[${value.map(stableStringify).join(",")}]`;
  if (typeof value !== "object" || value === null) return JSON.stringify(value);
  const members = Object.entries(value)
    .filter(([, member]) => member !== undefined)
    // oxlint-disable-next-line unicorn/no-nested-ternary -- compares code units, unlike `localeCompare`
    .sort(([a], [b]) => (a < b ? -1 : a > b ? 1 : 0));
  return `{${members.map(([key, member]) => `${JSON.stringify(key)}:${stableStringify(member)}`).join(",")}}`;
}

const toUtf8 = (text: string) => new TextEncoder().encode(text);
const fromUtf8 = (bytes: Uint8Array) => new TextDecoder().decode(bytes);

export const buildAad = ({ version, createdAt, kdf, salt }: BackupHeader): Uint8Array =>
  toUtf8(stableStringify({ version, createdAt, kdf, salt }));

/** Pauses every few milliseconds, so that the app stays responsive. */
export const deriveKeyJs: DeriveKey = async (password, salt, iterations) => {
  const secret = toUtf8(password);
  try {
    return await pbkdf2Async(sha256, secret, salt, { c: iterations, dkLen: KDF_DK_LEN });
  } finally {
    secret.fill(0);
  }
};

export const randomBackupSalt = (): Uint8Array => randomBytes(SALT_LEN);

type EncryptedBackup = Required<Omit<BackupEnvelope, "createdAt">> & { createdAt?: string };

/** Encrypts with an existing key, which must have been derived with this salt and number of iterations. */
export async function encryptBackupWithKey(
  payload: BackupPayload,
  key: Uint8Array,
  salt: Uint8Array,
  iterations: number,
): Promise<EncryptedBackup> {
  const plain = toUtf8(JSON.stringify(payload));
  try {
    if (plain.length > BACKUP_MAX_PAYLOAD_BYTES) throw backupError("BACKUP_TOO_LARGE");
    const { createdAt } = payload;
    const header = {
      version: BACKUP_VERSION,
      ...(createdAt !== undefined && { createdAt }),
      kdf: { algo: "pbkdf2-hmac-sha256", iterations, dkLen: KDF_DK_LEN },
      salt: bytesToBase64(salt),
    };
    const iv = randomBytes(AES_IV_LEN);
    const sealed = gcm(key, iv, buildAad(header)).encrypt(plain);
    const joined = new Uint8Array(iv.length + sealed.length);
    joined.set(iv);
    joined.set(sealed, iv.length);
    return { ...header, encryption: "aes-256-gcm", payload: bytesToBase64(joined) };
  } finally {
    plain.fill(0);
  }
}

type WriteOptions = { iterations?: number; deriveKey?: DeriveKey };

export async function encryptBackup(
  payload: BackupPayload,
  password: string | null | undefined,
  { iterations = KDF_DEFAULT_ITERATIONS, deriveKey = deriveKeyJs }: WriteOptions = {},
): Promise<EncryptedBackup> {
  if (!password) throw backupError("PASSWORD_REQUIRED");
  const salt = randomBackupSalt();
  const key = await deriveKey(password, salt, iterations);
  try {
    return await encryptBackupWithKey(payload, key, salt, iterations);
  } finally {
    key.fill(0);
  }
}

const isText = (value: unknown) => typeof value === "string";
const isListOf = (value: unknown, isValid: (item: Record<string, unknown>) => boolean) =>
  Array.isArray(value) && value.every((item) => isValid(fieldsOf(item)));

export function validatePayload(payload: unknown): BackupPayload {
  const { accounts, addressBook } = fieldsOf(payload);
  const hasAccounts = isListOf(
    accounts,
    ({ mnemonic }) => Array.isArray(mnemonic) && MNEMONIC_WORD_COUNTS.includes(mnemonic.length),
  );
  const hasContacts =
    addressBook === undefined ||
    isListOf(addressBook, ({ contacts }) =>
      isListOf(contacts, ({ nickname, address }) => isText(nickname) && isText(address)),
    );
  if (!hasAccounts || !hasContacts) throw backupError("BACKUP_INVALID");
  return payload as BackupPayload;
}

const parse = (bytes: Uint8Array): unknown => JSON.parse(fromUtf8(bytes));

async function decryptPayload(
  { payload, ...header }: BackupEnvelope,
  password: string,
  deriveKey: DeriveKey,
): Promise<unknown> {
  const key = await deriveKey(password, base64ToBytes(header.salt!), header.kdf!.iterations);
  try {
    const bytes = base64ToBytes(payload);
    const iv = bytes.subarray(0, AES_IV_LEN);
    return parse(gcm(key, iv, buildAad(header)).decrypt(bytes.subarray(AES_IV_LEN)));
  } finally {
    key.fill(0);
  }
}

export async function decryptBackup(
  envelope: BackupEnvelope,
  password?: string | null,
  { deriveKey = deriveKeyJs }: Pick<WriteOptions, "deriveKey"> = {},
): Promise<BackupPayload> {
  if ((envelope.version ?? 0) > BACKUP_VERSION) throw backupError("BACKUP_NEWER_VERSION");
  if (envelope.encryption === "none") {
    let plain: unknown;
    try {
      plain = parse(base64ToBytes(envelope.payload));
    } catch {
      throw backupError("BACKUP_INVALID");
    }
    return validatePayload(plain);
  }
  if (!password) throw backupError("PASSWORD_REQUIRED");
  const { salt, kdf } = envelope;
  if (!salt || !kdf || kdf.iterations > KDF_MAX_ITERATIONS) throw backupError("BACKUP_INVALID");
  let decrypted: unknown;
  try {
    decrypted = await decryptPayload(envelope, password, deriveKey);
  } catch {
    // A wrong password can't be told apart from a changed file.
    throw backupError("DECRYPT_FAILED");
  }
  return validatePayload(decrypted);
}
