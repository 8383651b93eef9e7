/*
 * Holds the cloud folder in use in one module variable, which starts as the device's iCloud
 * folder. The functions read it at each call, so a replacement also applies to the next key
 * derivation.
 */
import { base64ToBytes, bytesToBase64 } from "@/base/encoding/base64";
import { IcloudBackup } from "@/platform/icloudBackup";
import type { CloudFolder } from "@/platform/icloudBackup/types";
import type { DeriveKey } from "./backupFormat";

type FolderSetup = {
  folder: CloudFolder;
  /** Shown on the backup and restore screens. */
  notice?: string;
};

let current: FolderSetup = { folder: IcloudBackup };

/** Replaces the device's own folder until the app restarts. */
export const setCloudFolder = (next: FolderSetup = { folder: IcloudBackup }): void => {
  current = next;
};

export const cloudFolder = (): CloudFolder => current.folder;
export const cloudFolderNotice = (): string | undefined => current.notice;

/**
 * The folder's own `pbkdf2` takes the salt and returns the key as Base64.
 */
export const deriveKeyNative: DeriveKey = async (password, salt, iterations) =>
  base64ToBytes(await cloudFolder().pbkdf2(password, bytesToBase64(salt), iterations));
