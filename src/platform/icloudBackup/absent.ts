import type { CloudFolder } from "./types";

const refuse = () => Promise.reject(new Error("iCloud Backup is only available on iOS"));

/** What a device without such a folder answers. */
export const absentFolder: CloudFolder = {
  isCloudAvailable: async () => false,
  discoverBackup: async () => ({ exists: false, createdAt: null }),
  readBackup: async () => null,
  writeBackup: refuse,
  deleteBackup: refuse,
  pbkdf2: refuse,
};
