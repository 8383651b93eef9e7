import { useShallow } from "zustand/react/shallow";
import type { UserAccount } from "./account";
import { currentAccount, useUserStore } from "./useUserStore";

/**
 * The accounts of a network mode in the user's order. Older versions could save an account more than once. Such an
 * account is listed only once, as the record in use or, if there's none, as the first one. The other records stay
 * saved, since wallets on other chains may be stored under their names.
 */
export function accountsToShow(
  accounts: readonly UserAccount[],
  networkMode: string,
  inUse?: UserAccount,
): UserAccount[] {
  const inMode = accounts.filter((account) => account.networkMode === networkMode);
  return inMode.filter((account) => {
    if (!account.userID) return true;
    const records = inMode.filter(({ userID }) => userID === account.userID);
    return account === (inUse && records.includes(inUse) ? inUse : records[0]);
  });
}

/** The accounts to list for the current network mode. */
export const useDisplayAccount = (): UserAccount[] =>
  useUserStore(
    useShallow((state) =>
      accountsToShow(state.accounts, state.currentAccountNetworkMode, currentAccount()),
    ),
  );

/** Saves a new order of the listed accounts. Accounts that aren't listed go after them. */
export function arrangeDisplayAccounts(order: readonly UserAccount[]): void {
  const { accounts, currentAccountNetworkMode, arrangeAccounts } = useUserStore.getState();
  const others = accounts.filter(
    (account) => account.networkMode === currentAccountNetworkMode && !order.includes(account),
  );
  arrangeAccounts([...order, ...others]);
}
