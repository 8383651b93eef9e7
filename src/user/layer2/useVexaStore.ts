import { useShallow } from "zustand/react/shallow";
import {
  entryOf,
  mapEntries,
  validEntries,
  withEntryMoved,
  withoutEntry,
  type ByName,
} from "@/base/collections/entriesByName";
import { createPersistedStore } from "@/base/storage/persistedStore";
import { belongsTo, type AccountListener } from "../accounts/accountListeners";
import { stripVexaAccountSecret } from "../secrets/persistFilters";

/** How a layer-2 account was created. */
export const VEXA_ACCOUNT_TYPE = { derived: 0, imported: 1 } as const;

export type VexaAccount = {
  address: string;
  /** "0x" and 64 hex digits. Undefined until it has been read from the vault. */
  privateKey?: string;
  /** The last known balance, in coins. */
  balance: string;
  type: number;
  /** Missing in older records, which count as `MAIN_NET`. */
  networkMode?: string;
  stakedKelv?: string;
  stakedVexa?: string;
};

type VexaState = {
  /** By the name of the main-chain account. */
  accounts: ByName<VexaAccount>;
  /** Replaces the whole record, so fields that `account` lacks are removed. */
  upsertAccount: (name: string, account: VexaAccount) => void;
  removeAccount: (name: string) => void;
  renameAccount: (name: string, newName: string) => void;
};

export const useVexaStore = createPersistedStore<VexaState, Pick<VexaState, "accounts">>(
  {
    name: "vexa-store",
    saved: ({ accounts }) => ({ accounts: mapEntries(accounts, stripVexaAccountSecret) }),
    restore: ({ accounts }) => ({ accounts: validEntries(accounts) }),
  },
  (set) => {
    const change = (next: (accounts: ByName<VexaAccount>) => ByName<VexaAccount>) =>
      set((state) => {
        const accounts = next(state.accounts);
        return accounts === state.accounts ? state : { accounts };
      });
    return {
      accounts: {},
      upsertAccount: (name, account) => change((accounts) => ({ ...accounts, [name]: account })),
      removeAccount: (name) => change((accounts) => withoutEntry(accounts, name)),
      renameAccount: (name, newName) =>
        change((accounts) => withEntryMoved(accounts, name, newName)),
    };
  },
);

export const useVexaAccount = (name: string | null | undefined): VexaAccount | undefined =>
  useVexaStore(useShallow((state) => entryOf(state.accounts, name)));

type VexaAmounts = Partial<Pick<VexaAccount, "balance" | "stakedKelv" | "stakedVexa">>;

/**
 * Saves amounts that were read for an account. By then, the account may have been deleted or have another address, so
 * only the amounts are updated: writing back the old record would restore a deleted account, including its private key.
 */
export function saveVexaAmounts(name: string, address: string, amounts: VexaAmounts): void {
  const { accounts, upsertAccount } = useVexaStore.getState();
  const entry = entryOf(accounts, name);
  if (!entry || entry.address.toLowerCase() !== address.toLowerCase()) return;
  const { balance = entry.balance, stakedKelv = entry.stakedKelv } = amounts;
  const { stakedVexa = entry.stakedVexa } = amounts;
  const isNew =
    balance !== entry.balance || stakedKelv !== entry.stakedKelv || stakedVexa !== entry.stakedVexa;
  if (isNew) upsertAccount(name, { ...entry, balance, stakedKelv, stakedVexa });
}

export const vexaListener: AccountListener = {
  warning: "The layer-2 account could not be deleted or renamed with its main account:",
  stores: [useVexaStore.persist],
  onDelete: (deleted) => {
    const { accounts, removeAccount } = useVexaStore.getState();
    const entry = entryOf(accounts, deleted.account.name);
    if (entry && belongsTo(deleted, entry)) removeAccount(deleted.account.name);
  },
  onRename: (renamed) => {
    const { accounts, renameAccount } = useVexaStore.getState();
    const entry = entryOf(accounts, renamed.account.name);
    if (entry && belongsTo(renamed, entry)) renameAccount(renamed.account.name, renamed.newName);
  },
};
