import { useState } from "react";
import { createSingleFlight } from "@/base/async/singleFlight";
import { entryOf } from "@/base/collections/entriesByName";
import type { NetworkMode } from "@/base/config/networkModes";
import { messageOf } from "@/base/errors/messageOf";
import { createVexaWallet } from "@/layer2/derived/ensureDerivedWallets";
import { isDerivableAccount, belongsToOtherNetworkMode } from "@/otherassets/derived/walletOwner";
import { accountNetworkMode, type UserAccount } from "@/user/accounts/account";
import {
  currentAccount,
  useCurrentAccount,
  useCurrentAccountNetworkMode,
} from "@/user/accounts/useUserStore";
import { useVexaAccount, useVexaStore, type VexaAccount } from "@/user/layer2/useVexaStore";

/**
 * Ignores the address of an account with the same name on another network. Coins sent there would go to the wrong
 * account.
 */
const ownAddress = (entry: VexaAccount | undefined, networkMode: NetworkMode) =>
  belongsToOtherNetworkMode(entry, networkMode) ? undefined : entry?.address;

const addressOf = (account: UserAccount) =>
  ownAddress(entryOf(useVexaStore.getState().accounts, account.name), accountNetworkMode(account));

async function createVexaAccount(account: UserAccount): Promise<string | null> {
  if (!isDerivableAccount(account)) return null;
  try {
    await createVexaWallet(account, accountNetworkMode(account));
  } catch (error) {
    console.warn("The layer-2 account couldn't be created:", messageOf(error));
  }
  return addressOf(account) || null;
}

const joinCreation = createSingleFlight<string | null>();

/** Creates the account's layer-2 account when a purchase needs its address. */
export function useAutoCreateVexaAccount() {
  const vexaAccount = useVexaAccount(useCurrentAccount()?.name);
  const networkMode = useCurrentAccountNetworkMode();
  const [isCreating, setIsCreating] = useState(false);

  /**
   * Resolves to the account's layer-2 address, or to null if there's none and it can't be created now. Never rejects.
   */
  const ensureVexaAccount = async (): Promise<string | null> => {
    const account = currentAccount();
    if (!account) return null;
    const address = addressOf(account);
    if (address) return address;
    setIsCreating(true);
    try {
      return await joinCreation(`${accountNetworkMode(account)}|${account.name}`, () =>
        createVexaAccount(account),
      );
    } finally {
      setIsCreating(false);
    }
  };
  return { vexaAddress: ownAddress(vexaAccount, networkMode), isCreating, ensureVexaAccount };
}
