import type { NetworkMode } from "@/base/config/networkModes";
import type { OtherAssetsAccount } from "@/user/otherAssets/otherAssetsAccount";
import { useOtherAssetsAccount } from "@/user/otherAssets/useOtherAssetsStore";
import { belongsToOtherNetworkMode } from "../derived/walletOwner";

/** An account's wallets. Undefined if they belong to an account with the same name on another network. */
export function useOwnWallets(
  accountName: string,
  networkMode: NetworkMode,
): OtherAssetsAccount | undefined {
  const wallets = useOtherAssetsAccount(accountName);
  return belongsToOtherNetworkMode(wallets, networkMode) ? undefined : wallets;
}
