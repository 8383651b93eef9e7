import {
  belongsTo,
  type AccountListener,
  type AccountEvent,
} from "@/user/accounts/accountListeners";
import { otherAssetsAccountOf, useOtherAssetsStore } from "@/user/otherAssets/useOtherAssetsStore";
import { forgetBalancesRead } from "../balances/useAreBalancesKnown";
import { useAirdropStore } from "./useAirdropStore";
import { useOtherAssetsFavouriteStore } from "./useOtherAssetsFavouriteStore";
import { useOtherAssetsLocalTxStore } from "./useOtherAssetsLocalTxStore";
import { useOtherAssetsTransactionStore } from "./useOtherAssetsTransactionStore";

const hasOwnWallets = (followed: AccountEvent): boolean => {
  const wallets = otherAssetsAccountOf(followed.account.name);
  return wallets !== undefined && belongsTo(followed, wallets);
};

const RELATED_STORES = [useOtherAssetsFavouriteStore, useOtherAssetsLocalTxStore, useAirdropStore];

/**
 * Renames or deletes an account's wallets on the other chains along with the account. Related data is only changed if
 * no other account has the same name.
 */
export const otherAssetsListener: AccountListener = {
  warning: "Failed to rename or delete the wallets on other chains:",
  stores: [useOtherAssetsStore, ...RELATED_STORES].map(({ persist }) => persist),
  onDelete: (gone) => {
    const { name } = gone.account;
    const onlyMode = gone.nameShared ? gone.networkMode : undefined;
    forgetBalancesRead(name);
    if (hasOwnWallets(gone)) useOtherAssetsStore.getState().removeAccount(name, onlyMode);
    if (gone.nameShared) return;
    useOtherAssetsTransactionStore.getState().removeAccount(name);
    for (const store of RELATED_STORES) store.getState().removeAccount(name);
  },
  onRename: (renamed) => {
    const { newName, account, nameShared, networkMode } = renamed;
    const onlyMode = nameShared ? networkMode : undefined;
    if (hasOwnWallets(renamed)) {
      useOtherAssetsStore.getState().renameAccount(account.name, newName, onlyMode);
    }
    if (nameShared) return;
    // The history is loaded again under the new name.
    useOtherAssetsTransactionStore.getState().removeAccount(account.name);
    for (const store of RELATED_STORES) store.getState().renameAccount(account.name, newName);
  },
};
