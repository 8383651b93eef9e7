import type { CloudFolder } from "./types";

const rejectUnavailable = () => Promise.reject(new Error("iCloud Backup is only available on iOS"));

/** Stands in for the cloud folder on devices without iCloud. */
export const absentFolder: CloudFolder = {
  isCloudAvailable: async () => false,
  discoverBackup: async () => ({ exists: false, createdAt: null }),
  readBackup: async () => null,
  writeBackup: rejectUnavailable,
  deleteBackup: rejectUnavailable,
  pbkdf2: rejectUnavailable,
};
