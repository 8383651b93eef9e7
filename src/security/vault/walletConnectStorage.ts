// Where the WalletConnect kit stores its state. Its keychain has the keys to the connections with other apps, so it's
// stored in the vault, never unencrypted with the rest.
import { storage } from "@/base/storage/storage";
import { secureVault } from "./secureVault";

const WALLET_CONNECT_KEYCHAIN_ID = "wc:keychain";
const KIT_PREFIX = "wc@2:";

const isKeychain = (key: string): boolean => key.endsWith("//keychain");

function parse<T>(text: string | null): T | undefined {
  try {
    return text ? (JSON.parse(text) as T) : undefined;
  } catch {
    return undefined;
  }
}

/**
 * The kit also stores other apps' requests, with their largest numbers as bigints. `JSON.stringify` would throw on
 * those, and nothing would be saved anymore.
 */
const serialize = (value: unknown): string =>
  JSON.stringify(value, (_, member: unknown) =>
    typeof member === "bigint" ? `${member}n` : member,
  );

const saveKeychain = (keychain: string) =>
  secureVault.put(WALLET_CONNECT_KEYCHAIN_ID, { v: 1, keychain });

/** Returns the vault's keychain, or moves the one that an older version stored unencrypted into the vault. */
async function readKeychain(key: string): Promise<string | null> {
  const record = (await secureVault.get(WALLET_CONNECT_KEYCHAIN_ID)) as { keychain: string } | null;
  const plaintextKeychain = await storage.getItem(key);
  if (!plaintextKeychain) return record?.keychain ?? null;
  if (!record) {
    if (parse(plaintextKeychain) === undefined) return null;
    await saveKeychain(plaintextKeychain);
  }
  await storage.removeItem(key);
  return record?.keychain ?? plaintextKeychain;
}

const keysOfKit = async (): Promise<string[]> =>
  (await storage.keys()).filter((key) => key.startsWith(KIT_PREFIX));

/** Implements the storage interface that the kit expects. */
export const secureWalletConnectStorage = {
  getKeys: keysOfKit,

  async getEntries<T>(): Promise<[string, T][]> {
    const read = async (key: string): Promise<[string, T | undefined]> => [
      key,
      await secureWalletConnectStorage.getItem<T>(key),
    ];
    const entries = await Promise.all((await keysOfKit()).map(read));
    return entries.filter((entry): entry is [string, T] => entry[1] !== undefined);
  },

  /**
   * Rejects if the vault can't be read. If this returned undefined instead, the kit would start over with an empty
   * keychain.
   */
  getItem: async <T>(key: string): Promise<T | undefined> =>
    parse<T>(await (isKeychain(key) ? readKeychain(key) : storage.getItem(key))),

  async setItem<T>(key: string, value: T): Promise<void> {
    const text = serialize(value);
    if (!isKeychain(key)) return storage.setItem(key, text);
    await saveKeychain(text);
    await storage.removeItem(key);
  },

  async removeItem(key: string): Promise<void> {
    if (isKeychain(key)) await secureVault.delete(WALLET_CONNECT_KEYCHAIN_ID);
    await storage.removeItem(key);
  },
};

export async function migrateWalletConnectKeychain(): Promise<void> {
  for (const key of (await keysOfKit()).filter(isKeychain)) await readKeychain(key);
}
