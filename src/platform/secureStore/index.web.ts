import { sealedTable } from "../browser/sealedTable";
import type { SecureStore } from "./types";

const values = sealedTable("norvane-secure-store");

export const secureStore = {
  getItem: values.get,
  setItem: values.set,
  removeItem: values.delete,
} satisfies SecureStore;
