/**
 * Secrets other than the accounts' keys, such as service tokens, the second factor, and signed requests. Encrypted and
 * bound to this device like the vault, but stored separately.
 */
export type SecureStore = {
  getItem(key: string): Promise<string | null>;
  setItem(key: string, value: string): Promise<void>;
  removeItem(key: string): Promise<void>;
};
