import { isAvailableAsync } from "expo-secure-store";
import { multipartStore } from "../phone/multipartStore";
import type { SecureVault } from "./types";

const records = multipartStore("vault");
const index = multipartStore("vault-index");

// The secure store can't list its records, so this index does. Records can be read without it: if it's damaged, only
// the list is lost, not the secrets.
async function ids(): Promise<string[]> {
  try {
    const known: unknown = JSON.parse((await index.get("ids")) ?? "[]");
    return Array.isArray(known) ? known.map(String) : [];
  } catch {
    return [];
  }
}

const saveIds = (known: string[]) => index.set("ids", JSON.stringify(known));

export const secureVault = {
  status: async () => {
    const available = await isAvailableAsync();
    return { available, level: available ? "keystore" : "unavailable", hardwareBacked: false };
  },
  put: async (id, text) => {
    await records.set(id, text);
    const known = await ids();
    if (!known.includes(id)) await saveIds([...known, id]);
  },
  get: records.get,
  delete: async (id) => {
    await records.delete(id);
    const known = await ids();
    if (known.includes(id)) await saveIds(known.filter((other) => other !== id));
  },
  list: async (prefix) => (await ids()).filter((id) => id.startsWith(prefix)),
} satisfies SecureVault;
