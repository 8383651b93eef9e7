import type { StoreBackEnd } from "@/base/storage/persistedStore";
import { secureVault } from "./secureVault";

/** For persisted stores that hold secrets: the store's name is the id of its record, its text one JSON string. */
export const vaultStorage: StoreBackEnd = {
  getItem: async (id) => {
    const text = await secureVault.get(id);
    return typeof text === "string" ? text : null;
  },
  setItem: (id, text) => secureVault.put(id, text),
};
