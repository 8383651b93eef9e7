import { PrivacyLevel } from "@/base/config/constants";
import { DEFAULT_NETWORK_MODE } from "@/base/config/networkModes";
import { boardDAZAccount, createDAZAccount } from "@/chain/node/dazAccount";
import type { DAZAccount } from "@/user/accounts/account";
import { useUserStore } from "@/user/accounts/useUserStore";

/** A new account that the local network knows; it holds test coins. */
export async function openAccount(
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

/** What the app holds when this account is the one in use. */
export const makeCurrent = (account: DAZAccount): void =>
  useUserStore.setState({
    accounts: [account],
    activeUser: account.name,
    currentAccountNetworkMode: account.networkMode,
  });
