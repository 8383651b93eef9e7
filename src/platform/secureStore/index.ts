import { partedStore } from "../phone/partedStore";
import type { SecureStore } from "./types";

const values = partedStore("store");

export const secureStore = {
  getItem: values.get,
  setItem: values.set,
  removeItem: values.delete,
} satisfies SecureStore;
