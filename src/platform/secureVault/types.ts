export type VaultStatus = {
  /** Whether records can be stored. */
  available: boolean;
  /** What protects the records; "unavailable" if nothing does. */
  level: string;
  /** True if the device is known to protect them in hardware. */
  hardwareBacked: boolean;
};

/**
 * Stores the wallet's secrets: strings by ID, bound to this device. Once `put` has resolved, `get` returns the new
 * value. Wait for each write or deletion before you start the next, since each may take several steps.
 */
export type SecureVault = {
  status(): Promise<VaultStatus>;
  put(id: string, text: string): Promise<void>;
  get(id: string): Promise<string | null>;
  delete(id: string): Promise<void>;
  /** The IDs that begin with `prefix`. */
  list(prefix: string): Promise<string[]>;
};
