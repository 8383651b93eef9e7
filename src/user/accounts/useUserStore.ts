import { ENV_CONFIG } from "@/base/config/env";
import {
  DEFAULT_NETWORK_MODE,
  isAddedNetwork,
  type CustomizedNetwork,
} from "@/base/config/networkModes";
import { createPersistedStore } from "@/base/storage/persistedStore";
import { systemAlert } from "@/platform/systemAlert";
import { stripUserAccountSecrets } from "../secrets/persistFilters";
import { accountIdentity, accountNetworkMode, type UserAccount } from "./account";
import { notifyDelete, listenerStores, notifyRename, deleteLeftovers } from "./accountListeners";
import { endRename, beginRename, readRename } from "./unfinishedRename";
import { ACCOUNT_DATA_VERSION, migrateAccounts, dropAccountsByNetwork } from "./storedAccounts";

type SavedUser = {
  /** The hash of the app's passcode. Empty if none is set. */
  passcode: string;
  /** The accounts of all network modes. */
  accounts: UserAccount[];
  /** The name of the active account in the current network mode. */
  activeUser: string | null;
  latestBlockHeight: number;
  currentAccountNetworkMode: string;
  isAccountNetworkMigrated: boolean;
  migrationVersion: number;
  customizedNetworks: CustomizedNetwork[];
};

type UserActions = {
  savePasscode: (passcode: string) => void;
  addAccount: (accounts: UserAccount[]) => void;
  addMutilpleAccounts: (accounts: UserAccount[]) => void;
  setAccounts: (accounts: UserAccount[]) => void;
  setCurrentAccount: (name: string) => void;
  deleteAccount: (name: string) => void;
  changeAccountName: (
    name: string,
    newName: string,
    onChecked: (nameTaken: boolean) => void,
  ) => void;
  arrangeAccounts: (accountsOfCurrentMode: UserAccount[]) => void;
  changeCurrentAccountNetworkMode: (networkMode: string) => void;
  addCustomizedNetwork: (network: CustomizedNetwork) => void;
  removeCustomizedNetwork: (name: string) => void;
  setIsAccountNetworkMigrated: (isMigrated: boolean) => void;
  setLatestBlockHeight: (height: number) => void;
};

const DEFAULTS: SavedUser = {
  passcode: "",
  accounts: [],
  activeUser: null,
  latestBlockHeight: 0,
  currentAccountNetworkMode: DEFAULT_NETWORK_MODE.MAIN_NET,
  isAccountNetworkMigrated: false,
  migrationVersion: ACCOUNT_DATA_VERSION,
  customizedNetworks: [],
};

const firstNameIn = (accounts: UserAccount[], networkMode: string): string | null =>
  accounts.find((account) => account.networkMode === networkMode)?.name ?? null;

/** Accounts in different network modes can have the same name. The one in the current mode comes first. */
const findByName = (
  { accounts, currentAccountNetworkMode }: SavedUser,
  name: string,
): UserAccount | undefined =>
  accounts.find((a) => a.name === name && a.networkMode === currentAccountNetworkMode) ??
  accounts.find((a) => a.name === name);

const isSameAccount = (a: UserAccount, b: UserAccount): boolean =>
  accountIdentity(a) === accountIdentity(b) && accountNetworkMode(a) === accountNetworkMode(b);

/** Older versions could save an account twice. Lists show only one of the records, so deleting it must delete both. */
const isDuplicate = (a: UserAccount, b: UserAccount): boolean =>
  !!a.userID && a.userID === b.userID && accountNetworkMode(a) === accountNetworkMode(b);

const accountEvent = (account: UserAccount, others: UserAccount[]) => ({
  account,
  networkMode: accountNetworkMode(account),
  nameShared: others.some((other) => other.name === account.name),
});

export const useUserStore = createPersistedStore<SavedUser & UserActions, SavedUser>(
  {
    name: "user-storage",
    version: 1,
    // Never replace the list of accounts with an empty one without asking the user.
    waitWhenDamaged: true,
    migrate: dropAccountsByNetwork,
    saved: (state) => ({
      passcode: state.passcode,
      accounts: state.accounts.map(stripUserAccountSecrets),
      activeUser: state.activeUser,
      latestBlockHeight: state.latestBlockHeight,
      currentAccountNetworkMode: state.currentAccountNetworkMode,
      isAccountNetworkMigrated: state.isAccountNetworkMigrated,
      migrationVersion: state.migrationVersion,
      customizedNetworks: state.customizedNetworks,
    }),
    restore: (saved) => ({
      ...saved,
      accounts: migrateAccounts(saved.accounts ?? [], saved.migrationVersion ?? 0),
      migrationVersion: ACCOUNT_DATA_VERSION,
    }),
    onLoaded: (_state, error) => {
      if (error) console.error("Failed to rehydrate user store:", error);
    },
  },
  (set, get) => ({
    ...DEFAULTS,
    savePasscode: (passcode) => set({ passcode }),
    addAccount: (added) => set(({ accounts }) => ({ accounts: [...accounts, ...added] })),

    // An imported account can have the same name as a different account, which must stay.
    addMutilpleAccounts: (added) =>
      set(({ accounts }) => {
        const next = [...accounts];
        for (const account of added) {
          const index = next.findIndex((a) => a.name === account.name && isSameAccount(a, account));
          next.splice(index < 0 ? next.length : index, 1, { ...account });
        }
        return { accounts: next };
      }),

    setAccounts: (accounts) => set({ accounts }),

    setCurrentAccount: (name) => {
      const account = findByName(get(), name);
      if (!account) {
        systemAlert.show({ title: "Account not found", message: `Account name: ${name}` });
        return;
      }
      set({ activeUser: name, currentAccountNetworkMode: accountNetworkMode(account) });
    },

    deleteAccount: (name) => {
      const account = findByName(get(), name);
      if (!account) return;
      const isDeleted = (other: UserAccount) => other === account || isDuplicate(other, account);
      const accounts = get().accounts.filter((other) => !isDeleted(other));
      for (const deleted of get().accounts.filter(isDeleted)) {
        notifyDelete({
          ...accountEvent(deleted, accounts),
          secretsShared: accounts.some((other) => isSameAccount(other, deleted)),
        });
      }
      set({ accounts, activeUser: firstNameIn(accounts, get().currentAccountNetworkMode) });
    },

    changeAccountName: (name, newName, onChecked) => {
      const nameTaken = get().accounts.some((account) => account.name === newName);
      onChecked(nameTaken);
      const account = nameTaken ? undefined : findByName(get(), name);
      if (!account) return;
      const others = get().accounts.filter((other) => other !== account);
      const { networkMode, nameShared } = accountEvent(account, others);
      const renamed = { name: account.name, newName, networkMode };
      beginRename(renamed);
      deleteLeftovers(newName);
      notifyRename({ account, networkMode, nameShared, newName });
      set({
        accounts: get().accounts.map((a) => (a === account ? { ...a, name: newName } : a)),
        activeUser: newName,
        currentAccountNetworkMode: accountNetworkMode(account),
      });
      const stores = [useUserStore.persist, ...listenerStores()];
      void endRename(renamed, Promise.all(stores.map((store) => store.flush())));
    },

    arrangeAccounts: (arranged) =>
      set(({ accounts, currentAccountNetworkMode }) => ({
        accounts: [
          ...arranged,
          ...accounts.filter((account) => account.networkMode !== currentAccountNetworkMode),
        ],
      })),

    changeCurrentAccountNetworkMode: (networkMode) =>
      set(({ accounts }) => ({
        currentAccountNetworkMode: networkMode,
        activeUser: firstNameIn(accounts, networkMode),
      })),

    addCustomizedNetwork: (network) =>
      set(({ customizedNetworks }) => ({ customizedNetworks: [...customizedNetworks, network] })),

    removeCustomizedNetwork: (name) =>
      set((state) => {
        const accounts = state.accounts.filter((account) => account.networkMode !== name);
        return {
          customizedNetworks: state.customizedNetworks.filter((network) => network.name !== name),
          accounts,
          ...(state.currentAccountNetworkMode === name && {
            currentAccountNetworkMode: DEFAULT_NETWORK_MODE.MAIN_NET,
            activeUser: firstNameIn(accounts, DEFAULT_NETWORK_MODE.MAIN_NET),
          }),
        };
      }),

    setIsAccountNetworkMigrated: (isAccountNetworkMigrated) => set({ isAccountNetworkMigrated }),
    setLatestBlockHeight: (latestBlockHeight) => set({ latestBlockHeight }),
  }),
);

const LOAD_TIMEOUT_MS = 10_000;

/**
 * Finishes an interrupted rename, so that everything is stored under the account's current name again. Wait for this
 * before looking up an account's wallets by name.
 */
export async function finishRename(): Promise<void> {
  const renamed = await readRename();
  const stores = listenerStores();
  // When the app runs without its screens, there are no listeners.
  if (!renamed || stores.length === 0) return;
  const loading = [useUserStore.persist, ...stores].map((store) =>
    store.whenLoaded(LOAD_TIMEOUT_MS),
  );
  // The next startup tries again.
  if (!(await Promise.all(loading)).every(Boolean)) return;
  const { name, newName, networkMode } = renamed;
  const { accounts } = useUserStore.getState();
  const isNameUsed = (own: string) =>
    accounts.some((one) => one.name === own && accountNetworkMode(one) === networkMode);
  // If both names are in use, or neither is, the user has changed the accounts since then, and the entries are fine as
  // they are.
  if (isNameUsed(name) !== isNameUsed(newName)) {
    const [from, to] = isNameUsed(name) ? [newName, name] : [name, newName];
    // An account on another network may have taken the unused name since then.
    const nameShared = accounts.some((one) => one.name === from);
    notifyRename({ account: { name: from }, networkMode, nameShared, newName: to });
  }
  await endRename(renamed, Promise.all(stores.map((store) => store.flush())));
}

const selectCurrentAccount = (state: SavedUser): UserAccount | undefined =>
  state.accounts.find(
    ({ name, networkMode }) =>
      name === state.activeUser && networkMode === state.currentAccountNetworkMode,
  );

export const useCurrentAccount = () => useUserStore(selectCurrentAccount);

/** For code outside components. */
export const currentAccount = () => selectCurrentAccount(useUserStore.getState());

export const useCurrentAccountNetworkMode = () =>
  useUserStore((state) => state.currentAccountNetworkMode);

export const useIsOnAddedNetwork = (): boolean => isAddedNetwork(useCurrentAccountNetworkMode());

/** The app ID for requests about a single account. User-added networks use the mainnet ID here. */
export const useAppID = (): string =>
  useCurrentAccountNetworkMode() === DEFAULT_NETWORK_MODE.TEST_NET_2
    ? ENV_CONFIG.APP_ID_TEST_NET_2
    : ENV_CONFIG.APP_ID_MAIN_NET;
