// The steps for `activateAccount`.
import { retry } from "@/base/async/retry";
import { withTimeout } from "@/base/async/withTimeout";
import { API_REFETCH_RETRY_NETWORK_ERR } from "@/base/config/constants";
import type { NetworkMode } from "@/base/config/networkModes";
import { fetchDependency } from "@/base/dependencies/dependencies";
import { getBaseURLRegisterAddressByNetworkMode } from "@/base/network/endpoints";
import { saveAccountSecrets } from "@/security/vault/persistSecrets";
import { accountNetworkMode, type DAZAccount, type UserAccount } from "@/user/accounts/account";
import { deleteLeftovers } from "@/user/accounts/accountListeners";
import { isNameTaken } from "@/user/accounts/accountName";
import { useUserStore } from "@/user/accounts/useUserStore";
import { accountParams, boardDAZAccount } from "../../node/dazAccount";
import { registerKelvAddress } from "../../node/nameService";

/** Can be retried, since boarding the same account twice changes nothing. */
export const board =
  ({ isBrandNewAccount }: { isBrandNewAccount: boolean }) =>
  (account: DAZAccount): Promise<void> => {
    const { serialNumberRootSeed, valueRootSeed, valueRootSeedNvt } = account;
    if (!serialNumberRootSeed || !valueRootSeed) throw new Error("The account's keys are missing");
    const params = {
      ...accountParams(account),
      serialNumberRootSeed,
      valueRootSeed,
      valueRootSeedNvt,
      isBrandNewAccount,
    };
    return retry(() => boardDAZAccount(params, accountNetworkMode(account)), {
      delays: [API_REFETCH_RETRY_NETWORK_ERR],
    });
  };

export function register(account: UserAccount): Promise<unknown> {
  const networkMode = accountNetworkMode(account);
  const { customizedNetworks } = useUserStore.getState();
  const baseURL = getBaseURLRegisterAddressByNetworkMode(networkMode, customizedNetworks);
  return registerKelvAddress({ kelv_address: account.kelvAddress ?? "" }, baseURL, networkMode);
}

/**
 * Adds accounts to the list, without making any of them the current one. Resolves once they're saved on the device, so
 * that they're still there after a crash. If they can't be saved, restores the list and rejects.
 */
export async function saveAccounts(added: UserAccount[]): Promise<void> {
  const { accounts, addMutilpleAccounts } = useUserStore.getState();
  for (const { name } of added) if (!isNameTaken(name, accounts)) deleteLeftovers(name);
  addMutilpleAccounts(added);
  try {
    await useUserStore.persist.flush();
  } catch (error) {
    useUserStore.setState({ accounts });
    throw error;
  }
}

/** Saves accounts, and switches to the one that `current` names. */
export async function storeAccounts(added: UserAccount[], current: string): Promise<void> {
  await saveAccounts(added);
  useUserStore.getState().setCurrentAccount(current);
}

export const store = (account: UserAccount): Promise<void> =>
  storeAccounts([account], account.name);

export { saveAccountSecrets as saveSecrets };

declare module "@/base/dependencies/dependencies" {
  interface Dependencies {
    /** Creates an account's wallets on other chains, which are derived from its recovery phrase. */
    derivedWallets: (account: UserAccount, networkMode: NetworkMode) => Promise<unknown>;
  }
}

const MAX_WAIT_MS = 10_000;

/**
 * Never rejects. If creating the wallets takes too long, it continues in the background. If it fails, the app tries
 * again at the next startup.
 */
export async function openDerivedWallets(account: UserAccount): Promise<void> {
  const createWallets = async () =>
    (await fetchDependency("derivedWallets"))(account, accountNetworkMode(account));
  await withTimeout(MAX_WAIT_MS, createWallets(), "still opening").catch(() => undefined);
}
