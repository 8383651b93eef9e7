/*
 * Remembers for each network which accounts have been backed up, manually or automatically,
 * together with the settings of the automatic backup. Both maps use the network mode as their key,
 * and their records list account keys, which the functions at the end look up. Older saved data is
 * brought up to date by `migrate` when it's loaded. Updates build new maps instead of changing the
 * existing ones.
 */
import { fieldsOf } from "@/base/validation/fieldsOf";
import { createPersistedStore } from "@/base/storage/persistedStore";
import { KDF_DEFAULT_ITERATIONS } from "./backupFormat";

export type NetworkBackupRecord = {
  lastBackupAt: string;
  backedUpKeys: string[];
  encrypted: boolean;
};

export type AutoBackupState = {
  /** Empty if there hasn't been one. */
  lastBackupAt: string;
  backedUpKeys: string[];
  contactCount: number;
  signature: string;
  lastError?: string;
};

type ByNetwork<T> = Partial<Record<string, T>>;

type SavedBackupState = {
  /** Manual backups that this device knows about. */
  backups: ByNetwork<NetworkBackupRecord>;
  autoBackupEnabled: boolean;
  autoBackups: ByNetwork<AutoBackupState>;
  /** Base64; null until a backup password has been set. */
  autoBackupSalt: string | null;
  autoBackupKdfIterations: number;
};

type BackupActions = {
  setNetworkBackup: (networkMode: string, record: NetworkBackupRecord) => void;
  clearNetworkBackup: (networkMode: string) => void;
  setAutoBackupEnabled: (enabled: boolean) => void;
  setAutoBackupKdf: (salt: string, iterations: number) => void;
  clearAutoBackupKdf: () => void;
  setAutoBackupState: (networkMode: string, state: AutoBackupState) => void;
  markAutoBackupError: (networkMode: string, code: string) => void;
  clearAutoBackupState: (networkMode: string) => void;
  reset: () => void;
};

const DEFAULTS: SavedBackupState = {
  backups: {},
  autoBackupEnabled: true,
  autoBackups: {},
  autoBackupSalt: null,
  autoBackupKdfIterations: KDF_DEFAULT_ITERATIONS,
};

/**
 * The basis for a network whose first automatic backup failed: it has an error, but no time and no
 * keys.
 */
const NO_BACKUP: AutoBackupState = {
  lastBackupAt: "",
  backedUpKeys: [],
  contactCount: 0,
  signature: "",
};

/** The first version only saved one backup. The part of its key after the last "|" is the network mode. */
function migrateSingleBackup(saved: unknown): object {
  const { backedUpKey, lastBackupAt } = fieldsOf(saved);
  // Incomplete data yields an empty map, so the store then starts without backups.
  if (typeof backedUpKey !== "string" || !lastBackupAt) return {};
  // "kel01007abc|TEST_NET_2" gives "TEST_NET_2". With "kel01007abc|" nothing remains, and the
  // backup is dropped because it can't be assigned to a network.
  const networkMode = backedUpKey.slice(backedUpKey.lastIndexOf("|") + 1);
  if (!networkMode) return {};
  return { [networkMode]: { lastBackupAt, backedUpKeys: [backedUpKey], encrypted: true } };
}

/**
 * The steps build on each other and must stay in this order: data of version 1 passes through all
 * three, data of version 3 only through the last. A new saved field needs a higher version and
 * another step at the end.
 */
function migrate(saved: unknown, version: number): unknown {
  let state = fieldsOf(saved);
  if (version < 2) state = { backups: migrateSingleBackup(saved) };
  if (version < 3) state = { ...state, autoBackupEnabled: true, autoBackups: {} };
  if (version < 4) state = { ...state, autoBackupSalt: null, autoBackupKdfIterations: 600_000 };
  return state;
}

const without = <T>(map: ByNetwork<T>, networkMode: string): ByNetwork<T> =>
  Object.fromEntries(Object.entries(map).filter(([mode]) => mode !== networkMode));

export const useICloudBackupStore = createPersistedStore<
  SavedBackupState & BackupActions,
  SavedBackupState
>(
  {
    name: "icloud-backup-storage",
    version: 4,
    migrate,
    // Only the data is saved, not the actions. A new field has to be listed here, too, or it's
    // lost on restart.
    saved: ({
      backups,
      autoBackupEnabled,
      autoBackups,
      autoBackupSalt,
      autoBackupKdfIterations,
    }) => ({
      backups,
      autoBackupEnabled,
      autoBackups,
      autoBackupSalt,
      autoBackupKdfIterations,
    }),
  },
  (set) => ({
    ...DEFAULTS,
    setNetworkBackup: (networkMode, record) =>
      set(({ backups }) => ({ backups: { ...backups, [networkMode]: record } })),
    clearNetworkBackup: (networkMode) =>
      set(({ backups }) => ({ backups: without(backups, networkMode) })),
    setAutoBackupEnabled: (autoBackupEnabled) => set({ autoBackupEnabled }),
    // Salt and iterations belong together, since a key derived with one pair can't be derived
    // again with another. They are therefore set in one update.
    setAutoBackupKdf: (autoBackupSalt, autoBackupKdfIterations) =>
      set({ autoBackupSalt, autoBackupKdfIterations }),
    clearAutoBackupKdf: () =>
      set({ autoBackupSalt: null, autoBackupKdfIterations: KDF_DEFAULT_ITERATIONS }),
    // Replaces the whole record, so an earlier `lastError` disappears unless the new state
    // contains one.
    setAutoBackupState: (networkMode, state) =>
      set(({ autoBackups }) => ({ autoBackups: { ...autoBackups, [networkMode]: state } })),
    // The order of the spreads matters: an existing record overrides the empty one, and the error
    // comes last. A failure after a successful backup thus keeps that backup's time and keys.
    markAutoBackupError: (networkMode, lastError) =>
      set(({ autoBackups }) => ({
        autoBackups: {
          ...autoBackups,
          [networkMode]: { ...NO_BACKUP, ...autoBackups[networkMode], lastError },
        },
      })),
    clearAutoBackupState: (networkMode) =>
      set(({ autoBackups }) => ({ autoBackups: without(autoBackups, networkMode) })),
    // `set` merges, so the actions remain.
    reset: () => set(DEFAULTS),
  }),
);

/**
 * A network without a record counts as not backed up.
 */
const includesKey = (record: { backedUpKeys: string[] } | undefined, key: string) =>
  record?.backedUpKeys.includes(key) === true;

export const isAccountBackedUp = (
  backups: ByNetwork<NetworkBackupRecord>,
  networkMode: string,
  key: string,
): boolean => includesKey(backups[networkMode], key);

/**
 * Stays true after a later backup fails, since the error leaves the keys in place.
 */
export const isAccountAutoBackedUp = (
  autoBackups: ByNetwork<AutoBackupState>,
  networkMode: string,
  key: string,
): boolean => includesKey(autoBackups[networkMode], key);
