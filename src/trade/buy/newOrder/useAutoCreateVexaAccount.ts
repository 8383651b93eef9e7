import { useState } from "react";
import { createSingleFlight } from "@/base/async/singleFlight";
import { entryOf } from "@/base/collections/entriesByName";
import type { NetworkMode } from "@/base/config/networkModes";
import { messageOf } from "@/base/errors/messageOf";
import { createVexaWallet } from "@/layer2/derived/ensureDerivedWallets";
import { isDerivableAccount, belongsToNamesake } from "@/otherassets/derived/walletOwner";
import { accountNetworkMode, type UserAccount } from "@/user/accounts/account";
import {
  currentAccount,
  useCurrentAccount,
  useCurrentAccountNetworkMode,
} from "@/user/accounts/useUserStore";
import { useVexaAccount, useVexaStore, type VexaAccount } from "@/user/layer2/useVexaStore";

/** Not that of a namesake on another network: what is sent there would be somebody else's. */
const ownAddress = (entry: VexaAccount | undefined, networkMode: NetworkMode) =>
  belongsToNamesake(entry, networkMode) ? undefined : entry?.address;

const addressOf = (account: UserAccount) =>
  ownAddress(entryOf(useVexaStore.getState().accounts, account.name), accountNetworkMode(account));

async function createVexaAccount(account: UserAccount): Promise<string | null> {
  if (!isDerivableAccount(account)) return null;
  try {
    await createVexaWallet(account, accountNetworkMode(account));
  } catch (error) {
    console.warn("The layer-2 account could not be opened:", messageOf(error));
  }
  return addressOf(account) || null;
}

const joinCreation = createSingleFlight<string | null>();

/** Opens the account's layer-2 account where something is to be sent there. */
export function useAutoCreateVexaAccount() {
  const vexaAccount = useVexaAccount(useCurrentAccount()?.name);
  const networkMode = useCurrentAccountNetworkMode();
  const [isCreating, setIsCreating] = useState(false);

  /** Its address, or null when it can't be had now. Never rejects. */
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
