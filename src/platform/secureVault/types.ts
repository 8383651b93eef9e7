export type VaultStatus = {
  /** Records can be stored. */
  available: boolean;
  /** What guards the records; "unavailable" where nothing does. */
  level: string;
  /** The device is known to guard them in hardware. */
  hardwareBacked: boolean;
};

/**
 * Where the wallet's secrets lie: texts under ids, bound to this device. A value read after its `put` has
 * ended is the one written. Call one operation after another: each may take several steps.
 */
export type SecureVault = {
  status(): Promise<VaultStatus>;
  put(id: string, text: string): Promise<void>;
  get(id: string): Promise<string | null>;
  delete(id: string): Promise<void>;
  /** The ids that begin with `prefix`. */
  list(prefix: string): Promise<string[]>;
};
