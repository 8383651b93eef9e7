import type { DAZAccount, UserAccount } from "@/user/accounts/account";
import { useUserStore } from "@/user/accounts/useUserStore";
import { useVexaStore } from "@/user/layer2/useVexaStore";
import { useOtherAssetsStore } from "@/user/otherAssets/useOtherAssetsStore";
import { otherAssetsNetworkForChain, type AddressBookChainType } from "./chains";

/** Current accounts have several addresses, each in a short and a long form. */
const mainChainAddresses = (account: UserAccount): (string | undefined)[] => {
  const { address, pseudonymShortAddressLegacy, pseudonymLongAddressLegacy } =
    account as Partial<DAZAccount>;
  return [
    account.shortAddress,
    account.kelvAddress,
    account.userID,
    ...Object.values(address ?? {}),
    pseudonymShortAddressLegacy,
    pseudonymLongAddressLegacy,
  ];
};

/** The user's own addresses on a chain, in all network modes. */
export function useOwnAddresses(chainType: AddressBookChainType): string[] {
  const accounts = useUserStore((state) => state.accounts);
  const vexaAccounts = useVexaStore((state) => state.accounts);
  const otherAccounts = useOtherAssetsStore((state) => state.accounts);
  const network = otherAssetsNetworkForChain(chainType);

  const all = () => {
    if (chainType === "KELV") return accounts.flatMap(mainChainAddresses);
    if (chainType === "VEXA") return Object.values(vexaAccounts).map((entry) => entry?.address);
    return Object.values(otherAccounts).map(
      (entry) => network && entry?.networks[network]?.address,
    );
  };
  return all().filter((address) => !!address?.trim()) as string[];
}
