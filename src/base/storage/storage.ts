import { keyValueStore } from "@/platform/keyValueStore";
import type { KeyValueStore } from "@/platform/keyValueStore/types";

/** The device's storage, for persisted stores and the few places that read a saved string directly. */
export const storage: KeyValueStore = {
  getItem: (key) => keyValueStore.getItem(key),
  setItem: (key, value) => keyValueStore.setItem(key, value),
  removeItem: (key) => keyValueStore.removeItem(key),
  keys: () => keyValueStore.keys(),
};
