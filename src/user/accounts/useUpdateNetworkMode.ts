import { useEffect } from "react";
import { accountNetworkMode } from "./account";
import { useUserStore } from "./useUserStore";

/**
 * The oldest versions of the app knew one network only and saved accounts without naming it, so that none of them
 * would be the one in use. Runs once, as soon as there are accounts.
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

/** At the root: the first screen depends on whether an account is in use. */
export const useUpdateNetworkMode = (): void =>
  useEffect(() => {
    updateNetworkMode();
    return useUserStore.subscribe(updateNetworkMode);
  }, []);
