/*
 * Keeps a random ID in the browser's storage and takes the version from app.json.
 */
import { expo } from "../../../app.json";
import { storageTable } from "../browser/storageTable";
import type { AppInfo } from "./types";

// The same format as Android's IDs.
const newId = () =>
  Array.from(crypto.getRandomValues(new Uint8Array(8)), (byte) =>
    byte.toString(16).padStart(2, "0"),
  ).join("");

export const appInfo = {
  // Each call offers a new ID, but setOnce keeps the first one stored and returns that.
  deviceId: async () => String(await storageTable.setOnce("device-id", newId())),
  version: (): string | undefined => expo.version,
  installerPackageName: () => null,
} satisfies AppInfo;
