/*
 * Builds the list of suggested recipients for one chain from the account stores and the address
 * book. The hook finds each other account's address on that chain and drops the accounts that have
 * none. It then appends the contacts whose address doesn't match one of those accounts.
 */
import { entryOf } from "@/base/collections/entriesByName";
import { useDisplayAccount } from "@/user/accounts/displayAccounts";
import { useCurrentAccount, useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import { useVexaStore } from "@/user/layer2/useVexaStore";
import { useOtherAssetsStore } from "@/user/otherAssets/useOtherAssetsStore";
import { getOtherAssetsNetworkAddress } from "@/user/otherAssets/walletSet";
import { canonicalizeAddress } from "./addressRules";
import { otherAssetsNetworkForChain, type AddressBookChainType } from "./chains";
import { useContactsForChain } from "./useAddressBookStore";

export type QuickRecipient = {
  /**
   * Prefixed with the source, so an account and a contact can't share a key even if their name and
   * id are equal.
   */
  key: string;
  nickname: string;
  address: string;
  source: "account" | "contact";
};

/** The recipients to suggest on a chain: the user's other accounts, then their contacts. */
export function useRecipientOptions(chainType: AddressBookChainType): QuickRecipient[] {
  const networkMode = useCurrentAccountNetworkMode();
  const currentName = useCurrentAccount()?.name;
  const displayAccounts = useDisplayAccount();
  const vexaAccounts = useVexaStore((state) => state.accounts);
  const otherAccounts = useOtherAssetsStore((state) => state.accounts);
  const contacts = useContactsForChain(chainType);
  const network = otherAssetsNetworkForChain(chainType);

  // Each chain type has its own source. KELV uses the address already on the display account, VEXA
  // looks the name up in its store, and the rest need a network. Without one, the result is
  // undefined and the account isn't suggested.
  const addressOf = (name: string, shortAddress = ""): string | undefined => {
    if (chainType === "KELV") return shortAddress;
    if (chainType === "VEXA") return entryOf(vexaAccounts, name)?.address;
    const account = entryOf(otherAccounts, name);
    return network && getOtherAssetsNetworkAddress(account, network, networkMode);
  };
  const accounts = displayAccounts
    .filter(({ name }) => name !== currentName)
    .flatMap(({ name, shortAddress }): QuickRecipient[] => {
      const address = addressOf(name, shortAddress);
      const key = `account-${name}-${address}`;
      return address ? [{ key, nickname: name, address, source: "account" }] : [];
    });

  const canonical = (address: string) => canonicalizeAddress(address, chainType);
  // Compared in canonical form, so a contact saved with another spelling of an account's address
  // isn't listed twice. The account's entry wins.
  const own = new Set(accounts.map(({ address }) => canonical(address)));
  const others = contacts
    .filter(({ address }) => !own.has(canonical(address)))
    .map(({ id, nickname, address }): QuickRecipient => {
      return { key: `contact-${id}`, nickname, address, source: "contact" };
    });
  return [...accounts, ...others];
}
