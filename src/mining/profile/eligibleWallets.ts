import { DEFAULT_NETWORK_MODE } from "@/base/config/networkModes";
import { accountNetworkMode, isDAZAccount, type UserAccount } from "@/user/accounts/account";

/** Accounts that the pool can pay: those on mainnet, except legacy accounts. */
export const getEligibleMiningWalletAccounts = (accounts: readonly UserAccount[]): UserAccount[] =>
  accounts.filter(
    (account) =>
      isDAZAccount(account) &&
      !!account.shortAddress &&
      accountNetworkMode(account) === DEFAULT_NETWORK_MODE.MAIN_NET,
  );
