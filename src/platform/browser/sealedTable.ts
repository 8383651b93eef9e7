// Texts under AES-256-GCM. The key lies beside them, and no script can read it out. That keeps secrets from whoever
// sees single records, in a log or a dump say, not from whoever has the files of the browser's profile: they hold the
// key too, and the passcode has no part in it. Code that runs on the page can ask the browser to decrypt.
import { browserTable } from "./table";

const keys = browserTable("norvane-keys");

type Sealed = { iv: Uint8Array<ArrayBuffer>; data: ArrayBuffer };

type SealedTable = {
  get(id: string): Promise<string | null>;
  set(id: string, text: string): Promise<void>;
  delete(id: string): Promise<void>;
  ids(): Promise<string[]>;
};

/** Browsers give encryption to https pages and localhost only. */
export const canSeal = (): boolean => !!(globalThis.crypto as Crypto | undefined)?.subtle;

export function sealedTable(database: string): SealedTable {
  const records = browserTable(database);

  // Read for each call: were it kept in memory, a record written after the user cleared the browser's data
  // would be locked with a key that the next start no longer has.
  const key = async (): Promise<CryptoKey> => {
    if (!canSeal()) throw new Error("The browser gives this page no encryption");
    const kept = await keys.get(database);
    if (kept) return kept as CryptoKey;
    const made = await crypto.subtle.generateKey({ name: "AES-GCM", length: 256 }, false, [
      "encrypt",
      "decrypt",
    ]);
    return (await keys.setOnce(database, made)) as CryptoKey;
  };

  // All that is opened at one time, as at the start, shares one reading of the key.
  let opening: Promise<CryptoKey> | undefined;
  const openingKey = () => (opening ??= key().finally(() => (opening = undefined)));

  /** Bound to its id: a record that was moved to another one doesn't open. */
  const cipher = (iv: Sealed["iv"], id: string) => ({
    name: "AES-GCM",
    iv,
    additionalData: new TextEncoder().encode(id),
  });

  return {
    get: async (id) => {
      const sealed = (await records.get(id)) as Sealed | undefined;
      if (!sealed) return null;
      const opener = await openingKey();
      const opened = await crypto.subtle.decrypt(cipher(sealed.iv, id), opener, sealed.data);
      return new TextDecoder().decode(opened);
    },
    set: async (id, text) => {
      const sealer = await key();
      const iv = crypto.getRandomValues(new Uint8Array(12));
      const plain = new TextEncoder().encode(text);
      const data = await crypto.subtle.encrypt(cipher(iv, id), sealer, plain);
      await records.set(id, { iv, data } satisfies Sealed);
    },
    delete: (id) => records.delete(id),
    ids: () => records.keys(),
  };
}
