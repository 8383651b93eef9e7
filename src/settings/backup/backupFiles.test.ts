/*
 * Tests the backup files and the cached key together, against a folder that lives in a `Map`.
 * `openFolder` installs that folder, and each test's end removes it, so a test that doesn't call
 * it runs without one. The files written by the wallet are opened with a separate decryption
 * helper, so that an error shared by the wallet's own reading and writing can't go unnoticed.
 */
import { messageOf } from "@/base/errors/messageOf";
import { storage } from "@/base/storage/storage";
import { secureVault } from "@/security/vault/secureVault";
import type { CloudFolder } from "@/platform/icloudBackup/types";
import { decryptFile } from "../../../localnet/cloud/backupFile";
import { runAutoBackupNow } from "./autoBackup";
import { AUTO_BACKUP_KEY_ID, hasCachedAutoBackupKey, setAutoBackupPassword } from "./autoBackupKey";
import {
  deleteBackup,
  inspectAllBackups,
  isCloudAvailable,
  readAutoBackup,
  readBackup,
  writeAutoBackup,
  writeBackup,
} from "./backupFiles";
import type { BackupAccount } from "./backupFormat";
import { setCloudFolder } from "./cloudFolder";
import { useICloudBackupStore } from "./useICloudBackupStore";

const mnemonic = Array.from({ length: 12 }, () => "zoo");
const account: BackupAccount = { accountType: "DAZ", name: "Ada", mnemonic };
const OLDER = "norvane-wallet.backup";

/**
 * `files` maps names to contents, and the test keeps a reference to it to see what was written or
 * left. Deleting the file named by `stuck` fails. `pbkdf2` rejects, which sends the key derivation
 * to its JavaScript fallback.
 */
function openFolder(files: Map<string, string>, stuck = ""): void {
  const folder: CloudFolder = {
    isCloudAvailable: async () => true,
    discoverBackup: async (name) => ({ exists: files.has(name), createdAt: null }),
    readBackup: async (name) => files.get(name) ?? null,
    writeBackup: async (name, text) => void files.set(name, text),
    deleteBackup: async (name) => {
      if (name === stuck) throw new Error("Not today");
      files.delete(name);
    },
    pbkdf2: () => Promise.reject(new Error("none here")),
  };
  setCloudFolder({ folder });
}

beforeEach(async () => {
  // Saved state must be loaded before the reset, or it could arrive later and overwrite it. Three
  // iterations keep the derivation quick.
  await useICloudBackupStore.persist.whenLoaded();
  useICloudBackupStore.getState().reset();
  useICloudBackupStore.setState({ autoBackupKdfIterations: 3 });
});
afterEach(() => setCloudFolder());

test("without a cloud folder, there's no backup, and nothing claims that there is", async () => {
  expect(await isCloudAvailable()).toBe(false);
  const absent = { exists: false, createdAt: null, encrypted: false };
  expect(await inspectAllBackups("MAIN_NET")).toEqual({ auto: absent, manual: absent });
  await expect(readBackup("right-2718", "MAIN_NET")).rejects.toThrow("BACKUP_NOT_FOUND");
  const write = writeBackup([account], "right-2718", "now", "MAIN_NET");
  await expect(write).rejects.toThrow("only available on iOS");
  expect(await runAutoBackupNow()).toBe(false);
});

test("the automatic backup is encrypted with the backup password, which isn't saved in plain storage", async () => {
  const files = new Map<string, string>();
  openFolder(files);
  const write = () => writeAutoBackup([account], [], "now", "TEST_NET_2");
  await expect(write()).rejects.toThrow("BACKUP_PASSWORD_REQUIRED");
  // This password has 7 characters, one fewer than the minimum of 8.
  await expect(setAutoBackupPassword("seven77")).rejects.toThrow("BACKUP_PASSWORD_TOO_SHORT");
  await setAutoBackupPassword("right-2718");
  await write();
  const text = files.get("norvane-wallet-TEST_NET_2-auto.backup")!;
  expect(decryptFile(text, "right-2718")).toEqual({
    version: 3,
    createdAt: "now",
    accounts: [account],
  });
  // Reading doesn't fall back to the cached key, although the vault holds the right one at this
  // point.
  await expect(readAutoBackup("TEST_NET_2")).rejects.toThrow("PASSWORD_REQUIRED");

  // The store saves its state asynchronously, so its pending writes must finish before the test
  // searches the plain storage.
  await useICloudBackupStore.persist.flush();
  const { key } = (await secureVault.get(AUTO_BACKUP_KEY_ID)) as { key: string };
  const saved = (await storage.getItem("icloud-backup-storage")) ?? "";
  expect([saved.includes(key), saved.includes("right-2718")]).toEqual([false, false]);
  // This clears only the store's salt and leaves the vault alone. The key there no longer counts,
  // because nothing confirms that it's current.
  useICloudBackupStore.getState().clearAutoBackupKdf();
  expect(await hasCachedAutoBackupKey()).toBe(false);
});

// The columns are the network mode, the file that can't be deleted, and the files that remain. In
// the last case the mainnet's own two files go first, and then the legacy file fails and stays.
test.each([
  ["TEST_NET_2", "", [OLDER]],
  ["MAIN_NET", "", []],
  ["MAIN_NET", OLDER, [OLDER]],
])(
  "deleting a network's backups deletes the legacy one only on the mainnet, and reports failures: %s",
  async (networkMode, stuck, left) => {
    const own = ["", "-auto"].map((kind) => `norvane-wallet-${networkMode}${kind}.backup`);
    const files = new Map([OLDER, ...own].map((name) => [name, "{}"]));
    openFolder(files, stuck);
    // A successful deletion resolves to undefined, while a failed one becomes its message.
    const failure = await deleteBackup(networkMode).catch(messageOf);
    expect(failure).toBe(stuck ? "Not today" : undefined);
    expect([...files.keys()]).toEqual(left);
    // The legacy file counts as a manual backup for any network mode, so the test network still
    // reports one after its own files are gone.
    const { manual } = await inspectAllBackups(networkMode);
    expect(manual.exists).toBe(left.length > 0);
  },
);
