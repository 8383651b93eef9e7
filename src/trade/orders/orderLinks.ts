// Where everybody can see what an order has paid out.
import { getExplorerURLByNerworkMode } from "@/base/network/endpoints";
import { useCurrentAccountNetworkMode, useUserStore } from "@/user/accounts/useUserStore";

/** On the main chain: the transaction, or the account as long as there is none. */
export function mainChainExplorerUrl(
  explorer: string,
  hash: string | undefined,
  address: string | undefined,
): string | undefined {
  if (hash) return `${explorer}/tx/0x${encodeURIComponent(hash.replace(/^0x/i, ""))}`;
  return address ? `${explorer}/address/${encodeURIComponent(address)}` : undefined;
}

export function useMainChainExplorer(): string {
  const networks = useUserStore((state) => state.customizedNetworks);
  return getExplorerURLByNerworkMode(useCurrentAccountNetworkMode(), networks);
}
