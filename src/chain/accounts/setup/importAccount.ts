import { getDAZAccountPrivacyLevel } from "@/base/addresses/addresses";
import { PrivacyLevel } from "@/base/config/constants";
import type { NetworkMode } from "@/base/config/networkModes";
import { getAppIdByNetworkMode } from "@/base/network/endpoints";
import { accountNetworkMode, isDAZAccount, type UserAccount } from "@/user/accounts/account";
import { useUserStore } from "@/user/accounts/useUserStore";
import { hasKeys } from "@/user/secrets/accountSecrets";
import { ImportDAZAccount } from "../../node/dazAccount";
import { importViewOnlyAccount } from "../../node/legacyAccount";
import { dazAccount, legacyAccount } from "./accountRecord";
import { activateAccount } from "./activateAccount";
import { board, openDerivedWallets, register, saveSecrets, store } from "./activationSteps";

export type ImportRequest = { name: string; networkMode: NetworkMode } & (
  | { words: string[]; privacyLevel: PrivacyLevel }
  | { privateKey: string }
);

/**
 * A recovery phrase has a separate account for each network and privacy level, so comparing the user IDs isn't enough.
 */
export function findStoredAccount(account: UserAccount): UserAccount | undefined {
  const levelOf = (one: UserAccount) =>
    isDAZAccount(one) ? getDAZAccountPrivacyLevel(one) : undefined;
  return useUserStore
    .getState()
    .accounts.find(
      (stored) =>
        stored.userID === account.userID &&
        accountNetworkMode(stored) === accountNetworkMode(account) &&
        levelOf(stored) === levelOf(account),
    );
}

/**
 * Imports an account from its recovery phrase, or a legacy one from its private key. If the account is already on this
 * device, returns it and changes nothing. If only its keys were lost, restores them and keeps the account's name.
 */
export async function importAccount(request: ImportRequest): Promise<UserAccount | undefined> {
  const { name, networkMode } = request;
  if ("words" in request) {
    const { words, privacyLevel } = request;
    const includeFullPrivacyAddress = privacyLevel === PrivacyLevel.fullPrivacy;
    const generated = await ImportDAZAccount(
      { mnemonic: words, includeFullPrivacyAddress, privacyLevel },
      networkMode,
    );
    const account = dazAccount(generated, { name, networkMode, privacyLevel });
    const storedAccount = findStoredAccount(account);
    if (storedAccount && hasKeys(storedAccount)) return storedAccount;
    await activateAccount(storedAccount ? { ...account, name: storedAccount.name } : account, {
      board: board({ isBrandNewAccount: false }),
      register,
      saveSecrets,
      store,
      openDerivedWallets,
    });
    return undefined;
  }
  const { privateKey } = request;
  const appID = getAppIdByNetworkMode(networkMode, useUserStore.getState().customizedNetworks);
  const onboarded = await importViewOnlyAccount(
    { appID, privateKey, storePrivateKey: false },
    networkMode,
  );
  const account = legacyAccount(onboarded, { name, networkMode, privateKey });
  const storedAccount = findStoredAccount(account);
  if (storedAccount && hasKeys(storedAccount)) return storedAccount;
  await activateAccount(storedAccount ? { ...account, name: storedAccount.name } : account, {
    register,
    saveSecrets,
    store,
  });
  return undefined;
}
