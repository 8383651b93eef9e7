/*
 * Combines the current account's own address with its addresses on other networks into the owner
 * that orders are matched against.
 */
import { useMemo } from "react";
import { useCurrentAccount } from "@/user/accounts/useUserStore";
import { useOtherAssetsAccount } from "@/user/otherAssets/useOtherAssetsStore";
import { otherAssetsOwnedAddresses, type ThorchainOrderOwner } from "../relay/thorchainOwner";

/** The addresses that identify the current account's orders. */
export function useThorchainOwner(): ThorchainOrderOwner {
  const account = useCurrentAccount();
  const networks = useOtherAssetsAccount(account?.name)?.networks;
  const norvaneAddress = account?.shortAddress ?? "";
  // Keeps the same object while its inputs don't change, because the effect in
  // `useAccountScopedThorchainBanners` depends on it.
  return useMemo(
    () => ({ norvaneAddress, addresses: otherAssetsOwnedAddresses(networks) }),
    [norvaneAddress, networks],
  );
}
