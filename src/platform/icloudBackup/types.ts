/** The folder of the device's cloud that holds the app's backups. A file's name is never read as a path. */
export type CloudFolder = {
  /** True only when the folder can be used now. */
  isCloudAvailable(): Promise<boolean>;
  discoverBackup(fileName: string): Promise<{ exists: boolean; createdAt: string | null }>;
  /** Null when there is none. Ends within `timeout` ms. */
  readBackup(fileName: string, timeout: number): Promise<string | null>;
  writeBackup(fileName: string, text: string): Promise<void>;
  /** Succeeds also for a file that isn't there. */
  deleteBackup(fileName: string): Promise<void>;
  /** PBKDF2-HMAC-SHA256: 32 bytes in Base64, from a salt in Base64. */
  pbkdf2(password: string, salt: string, iterations: number): Promise<string>;
};
