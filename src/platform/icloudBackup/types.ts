/** The cloud folder that holds the app's backups. File names are never treated as paths. */
export type CloudFolder = {
  /** True only if the folder can be used right now. */
  isCloudAvailable(): Promise<boolean>;
  discoverBackup(fileName: string): Promise<{ exists: boolean; createdAt: string | null }>;
  /** Null if there is none. Settles within `timeout` ms. */
  readBackup(fileName: string, timeout: number): Promise<string | null>;
  writeBackup(fileName: string, text: string): Promise<void>;
  /** Succeeds even if the file doesn't exist. */
  deleteBackup(fileName: string): Promise<void>;
  /** PBKDF2-HMAC-SHA256. Takes the salt in Base64 and returns 32 bytes in Base64. */
  pbkdf2(password: string, salt: string, iterations: number): Promise<string>;
};
