// Where the WalletConnect kit keeps its state. Its keychain opens the connections with other apps: it lies in
// the vault, never in the clear beside the rest.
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
 * The kit also keeps what other apps ask. It reads their largest numbers as such, which JSON doesn't know: nothing
 * would be saved any more.
 */
const serialize = (value: unknown): string =>
  JSON.stringify(value, (_, member: unknown) =>
    typeof member === "bigint" ? `${member}n` : member,
  );

const saveKeychain = (keychain: string) =>
  secureVault.put(WALLET_CONNECT_KEYCHAIN_ID, { v: 1, keychain });

/** The vault's keychain, or the one that an older version left in the clear, which moves there. */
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

/** In the form that the kit expects of a storage. */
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

  /** Rejects when the vault can't be read: to the kit "none" would mean to begin anew. */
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
