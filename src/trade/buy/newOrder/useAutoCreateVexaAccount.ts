import { useState } from "react";
import { createSingleFlight } from "@/base/async/singleFlight";
import { entryOf } from "@/base/collections/entriesByName";
import { messageOf } from "@/base/failures/messageOf";
import { openVexaWallet } from "@/layer2/derived/ensureDerivedWallets";
import { isDerivableAccount } from "@/otherassets/derived/walletOwner";
import { accountNetworkMode, type UserAccount } from "@/user/accounts/account";
import { currentAccount, useCurrentAccount } from "@/user/accounts/useUserStore";
import { useVexaAccount, useVexaStore } from "@/user/layer2/useVexaStore";

const addressOf = (name: string) => entryOf(useVexaStore.getState().accounts, name)?.address;

async function open(account: UserAccount): Promise<string | null> {
  if (!isDerivableAccount(account)) return null;
  try {
    await openVexaWallet(account, accountNetworkMode(account));
  } catch (error) {
    console.warn("The layer-2 account could not be opened:", messageOf(error));
  }
  return addressOf(account.name) || null;
}

const joinOpening = createSingleFlight<string | null>();

/** Opens the account's layer-2 account where something is to be sent there. */
export function useAutoCreateVexaAccount() {
  const vexaAccount = useVexaAccount(useCurrentAccount()?.name);
  const [isCreating, setIsCreating] = useState(false);

  /** Its address, or null when it can't be had now. Never rejects. */
  const ensureVexaAccount = async (): Promise<string | null> => {
    const account = currentAccount();
    if (!account) return null;
    const address = addressOf(account.name);
    if (address) return address;
    setIsCreating(true);
    try {
      return await joinOpening(`${accountNetworkMode(account)}|${account.name}`, () =>
        open(account),
      );
    } finally {
      setIsCreating(false);
    }
  };
  return { vexaAccount, vexaAddress: vexaAccount?.address, isCreating, ensureVexaAccount };
}
