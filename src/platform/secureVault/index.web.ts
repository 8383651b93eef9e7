import { canEncrypt, encryptedTable } from "../browser/encryptedTable";
import type { SecureVault } from "./types";

const records = encryptedTable("norvane-vault");
let hasRequestedPersistence = false;

/**
 * Asks the browser to keep the page's data. Unless the browser or the user agrees, all of the data may be deleted when
 * the disk fills up, including the vault.
 */
function requestPersistence() {
  if (hasRequestedPersistence) return;
  hasRequestedPersistence = true;
  const storage = (globalThis.navigator as Navigator | undefined)?.storage;
  storage?.persist?.().catch(() => undefined);
}

export const secureVault = {
  status: async () => {
    const available = canEncrypt();
    if (available) await records.ids();
    return { available, level: available ? "software" : "unavailable", hardwareBacked: false };
  },
  put: async (id, text) => {
    requestPersistence();
    await records.set(id, text);
  },
  get: records.get,
  delete: records.delete,
  list: async (prefix) => (await records.ids()).filter((id) => id.startsWith(prefix)),
} satisfies SecureVault;
