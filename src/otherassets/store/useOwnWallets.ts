import type { NetworkMode } from "@/base/config/networkModes";
import type { OtherAssetsAccount } from "@/user/otherAssets/otherAssetsAccount";
import { useOtherAssetsAccount } from "@/user/otherAssets/useOtherAssetsStore";
import { belongsToNamesake } from "../derived/walletOwner";

/** An account's wallets, unless they are those of its namesake on another network. */
export function useOwnWallets(
  accountName: string,
  networkMode: NetworkMode,
): OtherAssetsAccount | undefined {
  const wallets = useOtherAssetsAccount(accountName);
  return belongsToNamesake(wallets, networkMode) ? undefined : wallets;
}
