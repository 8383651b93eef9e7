/*
 * Checks that backup records saved by earlier versions survive an update. Each row is written to
 * storage, loaded through a new copy of the store, and compared with the defaults plus the row's
 * expected differences.
 */
import { storage } from "@/base/storage/storage";

const KEY = "kel01007abc|TEST_NET_2";
const record = { lastBackupAt: "2025-01-01", backedUpKeys: [KEY], encrypted: true };
const fresh = {
  backups: {},
  autoBackupEnabled: true,
  autoBackups: {},
  autoBackupSalt: null,
  autoBackupKdfIterations: 600_000,
};

test.each([
  [1, { backedUpKey: KEY, lastBackupAt: "2025-01-01" }, { backups: { TEST_NET_2: record } }],
  [1, { backedUpKey: "kel01007abc|", lastBackupAt: "2025-01-01" }, {}],
  [2, { backups: { TEST_NET_2: record } }, { backups: { TEST_NET_2: record } }],
  [3, { backups: {}, autoBackupEnabled: false, autoBackups: {} }, { autoBackupEnabled: false }],
])("data saved by version %s is migrated", async (version, state, expected) => {
  await storage.setItem("icloud-backup-storage", JSON.stringify({ state, version }));
  // The store loads its data on its own, so it must be imported after the write, and anew for each
  // row.
  await jest.isolateModulesAsync(async () => {
    const { useICloudBackupStore } = await import("./useICloudBackupStore");
    await useICloudBackupStore.persist.whenLoaded();
    expect(useICloudBackupStore.getState()).toMatchObject({ ...fresh, ...expected });
  });
});
