// Texts under AES-256-GCM. The key lies beside them, and no script can read it out. That keeps secrets from whoever
// sees single records, in a log or a dump say, not from whoever has the files of the browser's profile: they hold the
// key too, and the passcode has no part in it. Code that runs on the page can ask the browser to decrypt.
import { browserTable } from "./table";

const keys = browserTable("norvane-keys");

type EncryptedRecord = { iv: Uint8Array<ArrayBuffer>; data: ArrayBuffer };

type EncryptedTable = {
  get(id: string): Promise<string | null>;
  set(id: string, text: string): Promise<void>;
  delete(id: string): Promise<void>;
  ids(): Promise<string[]>;
};

/** Browsers give encryption to https pages and localhost only. */
export const canEncrypt = (): boolean => !!(globalThis.crypto as Crypto | undefined)?.subtle;

export function encryptedTable(database: string): EncryptedTable {
  const records = browserTable(database);

  // Read for each call: were it kept in memory, a record written after the user cleared the browser's data
  // would be locked with a key that the next start no longer has.
  const key = async (): Promise<CryptoKey> => {
    if (!canEncrypt()) throw new Error("The browser gives this page no encryption");
    const savedKey = await keys.get(database);
    if (savedKey) return savedKey as CryptoKey;
    const newKey = await crypto.subtle.generateKey({ name: "AES-GCM", length: 256 }, false, [
      "encrypt",
      "decrypt",
    ]);
    return (await keys.setOnce(database, newKey)) as CryptoKey;
  };

  // All that is opened at one time, as at the start, shares one reading of the key.
  let pendingKey: Promise<CryptoKey> | undefined;
  const sharedKey = () => (pendingKey ??= key().finally(() => (pendingKey = undefined)));

  /** Bound to its id: a record that was moved to another one doesn't open. */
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
