import { useEffect } from "react";
import { accountNetworkMode } from "./account";
import { useUserStore } from "./useUserStore";

/**
 * The oldest versions of the app had only one network and saved accounts without a network mode. Without this
 * migration, none of those accounts could be the current one. Runs once, as soon as there are accounts.
 */
function updateNetworkMode(): void {
  const { isAccountNetworkMigrated, accounts, activeUser, ...user } = useUserStore.getState();
  if (isAccountNetworkMigrated || accounts.length === 0) return;
  useUserStore.setState({
    isAccountNetworkMigrated: true,
    accounts: accounts.map((account) => ({ ...account, networkMode: accountNetworkMode(account) })),
  });
  const inUse = accounts.find(({ name }) => name === activeUser);
  const first = accounts.find(
    (account) => accountNetworkMode(account) === user.currentAccountNetworkMode,
  );
  const name = (inUse ?? first)?.name;
  if (name !== undefined) user.setCurrentAccount(name);
}

/** Must run at the app's root, since the first screen depends on whether there's a current account. */
export const useUpdateNetworkMode = (): void =>
  useEffect(() => {
    updateNetworkMode();
    return useUserStore.subscribe(updateNetworkMode);
  }, []);
