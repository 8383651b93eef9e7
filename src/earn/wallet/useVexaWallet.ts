import { useMemo } from "react";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { getVexaChainByNetworkMode, type VexaChain } from "@/base/network/vexaNetwork";
import { evmAccountOf } from "@/otherassets/keys/evmAccount";
import { useCurrentAccount, useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import { useVexaAccount } from "@/user/layer2/useVexaStore";
import type { EarnAccount } from "../write/writeNote";

export type VexaWalletAccess = {
  networkMode: string;
  /** Derived from the private key. Undefined if there's no key or no chain. */
  address?: string;
  /** Used to sign transactions. */
  account?: EarnAccount;
  /** Undefined if the remote configuration lacks the chain's settings. */
  chain?: VexaChain;
  isConnected: boolean;
};

function addressOf(privateKey: string): string | undefined {
  try {
    return evmAccountOf(privateKey as `0x${string}`).address;
  } catch {
    // Don't log the error itself, since it may contain the private key.
    console.error("[useVexaWallet] Failed to create wallet client:", "malformed");
    return undefined;
  }
}

function chainOf(networkMode: string): VexaChain | undefined {
  try {
    return getVexaChainByNetworkMode(networkMode);
  } catch {
    return undefined;
  }
}

/** The current account's wallet on the layer-2 chain. Updated when the remote configuration changes. */
export function useVexaWallet(): VexaWalletAccess {
  const networkMode = useCurrentAccountNetworkMode();
  const { privateKey } = useVexaAccount(useCurrentAccount()?.name) ?? {};
  const config = useServerConfigStore((state) => state.serverConfig);
  const address = useMemo(() => (privateKey ? addressOf(privateKey) : undefined), [privateKey]);
  return useMemo(() => {
    const chain = config ? chainOf(networkMode) : undefined;
    if (!chain || !address || !privateKey) return { networkMode, chain, isConnected: false };
    const account = { networkMode, address, privateKey };
    return { networkMode, chain, address, account, isConnected: true };
  }, [networkMode, config, address, privateKey]);
}
