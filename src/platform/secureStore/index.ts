import { multipartStore } from "../phone/multipartStore";
import type { SecureStore } from "./types";

const values = multipartStore("store");

export const secureStore = {
  getItem: values.get,
  setItem: values.set,
  removeItem: values.delete,
} satisfies SecureStore;
