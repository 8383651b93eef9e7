import { browserTable } from "../browser/table";
import type { KeyValueStore } from "./types";

const table = browserTable("norvane-storage");

export const keyValueStore = {
  getItem: async (key) => {
    const value = await table.get(key);
    return typeof value === "string" ? value : null;
  },
  setItem: (key, value) => table.set(key, value),
  removeItem: (key) => table.delete(key),
} satisfies KeyValueStore;
