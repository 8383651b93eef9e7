// Links to an order's payout in the block explorer.
import { getExplorerURLByNerworkMode } from "@/base/network/endpoints";
import { useCurrentAccountNetworkMode, useUserStore } from "@/user/accounts/useUserStore";

/** Opens the transaction, or the receiving account if there's no transaction yet. */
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
