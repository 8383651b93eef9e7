/**
 * Small secrets that are no account's: service tokens, the second factor. Encrypted and bound to this
 * device like the vault, and apart from it.
 */
export type SecureStore = {
  getItem(key: string): Promise<string | null>;
  setItem(key: string, value: string): Promise<void>;
  removeItem(key: string): Promise<void>;
};
