/*
 * Passes strings through to the browser's storage table.
 */
import { storageTable } from "../browser/storageTable";
import type { KeyValueStore } from "./types";

export const keyValueStore = {
  getItem: async (key) => {
    const value = await storageTable.get(key);
    // A value that isn't a string reads as null, just like a missing key.
    return typeof value === "string" ? value : null;
  },
  setItem: (key, value) => storageTable.set(key, value),
  removeItem: (key) => storageTable.delete(key),
  keys: () => storageTable.keys(),
} satisfies KeyValueStore;
