import { canSeal, sealedTable } from "../browser/sealedTable";
import type { SecureVault } from "./types";

const records = sealedTable("norvane-vault");
let hasAskedToKeep = false;

/** Without the user's or the browser's yes, all data of the page may go when the disk gets full. */
function askToKeep() {
  if (hasAskedToKeep) return;
  hasAskedToKeep = true;
  const storage = (globalThis.navigator as Navigator | undefined)?.storage;
  storage?.persist?.().catch(() => undefined);
}

export const secureVault = {
  status: async () => {
    const available = canSeal();
    if (available) await records.ids();
    return { available, level: available ? "software" : "unavailable", hardwareBacked: false };
  },
  put: async (id, text) => {
    askToKeep();
    await records.set(id, text);
  },
  get: records.get,
  delete: records.delete,
  list: async (prefix) => (await records.ids()).filter((id) => id.startsWith(prefix)),
} satisfies SecureVault;
