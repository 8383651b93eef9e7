import { canEncrypt, encryptedTable } from "../browser/encryptedTable";
import type { SecureVault } from "./types";

const records = encryptedTable("norvane-vault");
let hasRequestedPersistence = false;

/**
 * Asks the browser to keep the page's data. Unless the browser or the user agrees, all of the data may be deleted when
 * the disk fills up, including the vault. Chromium refuses until the user has visited a few times, so each startup
 * asks again.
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
    // Visitors without keys aren't asked.
    if (available && (await records.ids()).length > 0) requestPersistence();
    return { available, level: available ? "software" : "unavailable", hardwareBacked: false };
  },
  put: async (id, text) => {
    requestPersistence();
    await records.set(id, text);
  },
  get: async (id) => {
    try {
      return await records.get(id);
    } catch (error) {
      // Only decryption fails with this error: the browser has lost the record's key, and no retry would help. The
      // secure store must not do the same, since a payment would be signed again if its saved request seemed missing.
      if ((error as Error).name === "OperationError") return null;
      throw error;
    }
  },
  delete: records.delete,
  list: async (prefix) => (await records.ids()).filter((id) => id.startsWith(prefix)),
} satisfies SecureVault;
