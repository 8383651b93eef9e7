/*
 * In browsers, no backup is ever found, and writing one rejects.
 */
import { absentFolder } from "./absent";
import type { CloudFolder } from "./types";

export const IcloudBackup = absentFolder satisfies CloudFolder;
