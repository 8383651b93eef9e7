/**
 * Small secrets that don't belong to an account, such as service tokens and the second factor. Encrypted and bound to
 * this device like the vault, but stored separately.
 */
export type SecureStore = {
  getItem(key: string): Promise<string | null>;
  setItem(key: string, value: string): Promise<void>;
  removeItem(key: string): Promise<void>;
};
