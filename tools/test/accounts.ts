import { PrivacyLevel } from "@/base/config/constants";
import { ENV_CONFIG } from "@/base/config/env";
import { DEFAULT_NETWORK_MODE } from "@/base/config/networkModes";
import { boardDAZAccount, createDAZAccount } from "@/chain/node/dazAccount";
import { accountGenerateFromMnemonic, importViewOnlyAccount } from "@/chain/node/legacyAccount";
import type { DAZAccount, LegacyAccount, UserAccount } from "@/user/accounts/account";
import { useUserStore } from "@/user/accounts/useUserStore";

/** Creates an account that's registered on the local network and holds test coins. */
export async function createTestAccount(
  name = "Ada",
  networkMode: string = DEFAULT_NETWORK_MODE.MAIN_NET,
) {
  const privacyLevel = PrivacyLevel.pseudonym;
  const generation = { includeFullPrivacyAddress: false, privacyLevel };
  const { address, ...keys } = await createDAZAccount(generation, networkMode);
  await boardDAZAccount({ ...keys, privacyLevel, isBrandNewAccount: true }, networkMode);
  const shortAddress = address.pseudonymCTShort ?? "";
  return {
    ...keys,
    address,
    name,
    networkMode,
    privacyLevel,
    userID: shortAddress,
    shortAddress,
    kelvAddress: address.pseudonymCT,
  } satisfies DAZAccount;
}

/** Creates an account like those of older versions of the app. It holds test coins, too. */
export async function createLegacyTestAccount(name = "Old") {
  const { mnemonic } = await createTestAccount();
  const [generated] = await accountGenerateFromMnemonic(mnemonic);
  const { privateKey } = generated!.account;
  const appID = ENV_CONFIG.APP_ID_MAIN_NET;
  const { userID, account } = await importViewOnlyAccount({
    appID,
    privateKey,
    storePrivateKey: false,
  });
  const networkMode: string = DEFAULT_NETWORK_MODE.MAIN_NET;
  return { ...account, name, networkMode, userID, privateKey } satisfies LegacyAccount;
}

/** Makes this account the current one, and the only one in the app. */
export const makeCurrent = (account: UserAccount): void =>
  useUserStore.setState({
    accounts: [account],
    activeUser: account.name,
    currentAccountNetworkMode: account.networkMode,
  });
