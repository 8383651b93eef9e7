import { encryptedTable } from "../browser/encryptedTable";
import type { SecureStore } from "./types";

const values = encryptedTable("norvane-secure-store");

export const secureStore = {
  getItem: values.get,
  setItem: values.set,
  removeItem: values.delete,
} satisfies SecureStore;
