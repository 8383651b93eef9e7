// Strings encrypted with AES-256-GCM. The key is stored next to them, but scripts can't export it. That protects
// secrets from someone who sees single records, in a log or a dump for example, but not from someone who has the files
// of the browser's profile, which include the key. The passcode isn't involved. Code that runs on the page can have the
// browser decrypt everything.
import { browserTable } from "./table";

const keys = browserTable("norvane-keys");

type EncryptedRecord = { iv: Uint8Array<ArrayBuffer>; data: ArrayBuffer };

type EncryptedTable = {
  get(id: string): Promise<string | null>;
  set(id: string, text: string): Promise<void>;
  delete(id: string): Promise<void>;
  ids(): Promise<string[]>;
};

/** Browsers only offer encryption to https pages and localhost. */
export const canEncrypt = (): boolean => !!(globalThis.crypto as Crypto | undefined)?.subtle;

export function encryptedTable(database: string): EncryptedTable {
  const records = browserTable(database);

  // Don't keep the key in memory: a record written after the user cleared the browser's data would be encrypted with a
  // key that's gone after a reload.
  const key = async (): Promise<CryptoKey> => {
    if (!canEncrypt())
      throw new Error("Browsers only offer encryption to https pages and localhost");
    const savedKey = await keys.get(database);
    if (savedKey) return savedKey as CryptoKey;
    const newKey = await crypto.subtle.generateKey({ name: "AES-GCM", length: 256 }, false, [
      "encrypt",
      "decrypt",
    ]);
    return (await keys.setOnce(database, newKey)) as CryptoKey;
  };

  // Concurrent reads, as at startup, share one lookup of the key.
  let pendingKey: Promise<CryptoKey> | undefined;
  const sharedKey = () => (pendingKey ??= key().finally(() => (pendingKey = undefined)));

  /** Binds a record to its ID, so that it can't be decrypted under another one. */
  const cipher = (iv: EncryptedRecord["iv"], id: string) => ({
    name: "AES-GCM",
    iv,
    additionalData: new TextEncoder().encode(id),
  });

  return {
    get: async (id) => {
      const encrypted = (await records.get(id)) as EncryptedRecord | undefined;
      if (!encrypted) return null;
      const decryptionKey = await sharedKey();
      const decrypted = await crypto.subtle.decrypt(
        cipher(encrypted.iv, id),
        decryptionKey,
        encrypted.data,
      );
      return new TextDecoder().decode(decrypted);
    },
    set: async (id, text) => {
      const encryptionKey = await key();
      const iv = crypto.getRandomValues(new Uint8Array(12));
      const plain = new TextEncoder().encode(text);
      const data = await crypto.subtle.encrypt(cipher(iv, id), encryptionKey, plain);
      await records.set(id, { iv, data } satisfies EncryptedRecord);
    },
    delete: (id) => records.delete(id),
    ids: () => records.keys(),
  };
}
