import { createSingleFlight } from "@/base/async/singleFlight";
import { storage } from "@/base/storage/storage";
import type { StateStorage } from "@/base/storage/persistedStore";
import { secureVault } from "@/security/vault/secureVault";
import { useVaultStore } from "@/security/vault/useVaultStore";

export const MINING_AUTH_VAULT_RECORD = "miningAuth.session";
/** Where older versions stored the session unencrypted. */
export const MINING_AUTH_LEGACY_KEY = "mining-auth";

const waitForVault = (): Promise<void> =>
  new Promise((resolve) => {
    if (useVaultStore.getState().isReady) return resolve();
    const stop = useVaultStore.subscribe(({ isReady }) => {
      if (!isReady) return;
      stop();
      resolve();
    });
  });

const readFromVault = async (): Promise<string | null> => {
  const text = await secureVault.get(MINING_AUTH_VAULT_RECORD).catch(() => null);
  return typeof text === "string" ? text : null;
};

/** If the vault can't save the session, it lasts only until the app is closed. It's never stored unencrypted. */
async function save(text: string): Promise<void> {
  await secureVault.put(MINING_AUTH_VAULT_RECORD, text).catch(() => undefined);
  await storage.removeItem(MINING_AUTH_LEGACY_KEY);
}

async function read(): Promise<string | null> {
  await waitForVault();
  const saved = await readFromVault();
  const old = await storage.getItem(MINING_AUTH_LEGACY_KEY);
  if (old !== null) await save(saved ?? old);
  return saved ?? old;
}
// At startup, the job that migrates an old session may read at the same time as the mining tab.
const readOnce = createSingleFlight<string | null>();

/** Stores the mining pool's session. The store's name is ignored. */
export const miningAuthStorage = {
  getItem: () => readOnce("session", read),
  setItem: (_name, text) => save(text),
  removeItem: async (_name: string) => {
    await secureVault.delete(MINING_AUTH_VAULT_RECORD).catch(() => undefined);
    await storage.removeItem(MINING_AUTH_LEGACY_KEY);
  },
} satisfies StateStorage & { removeItem(name: string): Promise<void> };
