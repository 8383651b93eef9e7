import { base64ToBytes, bytesToBase64 } from "@/base/encoding/base64";
import { IcloudBackup } from "@/platform/icloudBackup";
import type { CloudFolder } from "@/platform/icloudBackup/types";
import type { DeriveKey } from "./backupFormat";

type Given = { folder: CloudFolder; /** Shown on both screens. */ notice?: string };

let given: Given = { folder: IcloudBackup };

/** In place of the device's own folder, until the app starts anew. */
export const setCloudFolder = (next: Given = { folder: IcloudBackup }): void => {
  given = next;
};

export const cloudFolder = (): CloudFolder => given.folder;
export const cloudFolderNotice = (): string | undefined => given.notice;

export const deriveKeyNative: DeriveKey = async (password, salt, iterations) =>
  base64ToBytes(await cloudFolder().pbkdf2(password, bytesToBase64(salt), iterations));
