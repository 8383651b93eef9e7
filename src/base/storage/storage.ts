import { keyValueStore } from "@/platform/keyValueStore";
import type { KeyValueStore } from "@/platform/keyValueStore/types";

/** The one way of every persisted store, and of the few that read a saved text directly, to the device. */
export const storage: KeyValueStore = {
  getItem: (key) => keyValueStore.getItem(key),
  setItem: (key, value) => keyValueStore.setItem(key, value),
  removeItem: (key) => keyValueStore.removeItem(key),
  keys: () => keyValueStore.keys(),
};
