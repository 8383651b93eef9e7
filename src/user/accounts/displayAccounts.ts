import { useShallow } from "zustand/react/shallow";
import type { UserAccount } from "./account";
import { currentAccount, useUserStore } from "./useUserStore";

/**
 * The accounts of a network mode in the user's order. Older versions could save one account several times: it is
 * listed once, as the record in use, else as the first. Its other records stay saved, since wallets on other
 * chains may be kept under their names.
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

/** The accounts of the current network mode, as lists show them. */
export const useDisplayAccount = (): UserAccount[] =>
  useUserStore(
    useShallow((state) =>
      accountsToShow(state.accounts, state.currentAccountNetworkMode, currentAccount()),
    ),
  );

/** Takes a new order of the listed accounts; what the list leaves out comes after them. */
export function arrangeDisplayAccounts(order: readonly UserAccount[]): void {
  const { accounts, currentAccountNetworkMode, arrangeAccounts } = useUserStore.getState();
  const others = accounts.filter(
    (account) => account.networkMode === currentAccountNetworkMode && !order.includes(account),
  );
  arrangeAccounts([...order, ...others]);
}
