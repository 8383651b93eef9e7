import { useMemo } from "react";
import { useCurrentAccount } from "@/user/accounts/useUserStore";
import { useOtherAssetsAccount } from "@/user/otherAssets/useOtherAssetsStore";
import { otherAssetsOwnedAddresses, type ThorchainOrderOwner } from "../relay/thorchainOwner";

/** By which the current account's orders are known. */
export function useThorchainOwner(): ThorchainOrderOwner {
  const account = useCurrentAccount();
  const networks = useOtherAssetsAccount(account?.name)?.networks;
  const norvaneAddress = account?.shortAddress ?? "";
  return useMemo(
    () => ({ norvaneAddress, addresses: otherAssetsOwnedAddresses(networks) }),
    [norvaneAddress, networks],
  );
}
