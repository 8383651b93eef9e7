import { useMemo } from "react";
import { getContractAddressByAssetId } from "@/otherassets/assets/tokenContracts";
import { getOtherAssetsChainId } from "@/otherassets/endpoints/chainGuards";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { useCurrentAccount, useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import { useOtherAssetsAccount } from "@/user/otherAssets/useOtherAssetsStore";
import type { DepositPlace } from "../payment/knownDeposit";
import type { NativeDeposit } from "../payment/nativeDeposit";
import type { SwapOrder } from "../relay/order";
import {
  findSwapAssetId,
  normalizeOrderChain,
  swapChainNativeAsset,
  swapChainToNetwork,
} from "../relay/swapChains";

/** What the current account has on an order's chain. Any of it may be missing. */
export function useSwapWallet(order: SwapOrder | undefined) {
  const account = useCurrentAccount();
  const networkMode = useCurrentAccountNetworkMode();
  const config = useServerConfigStore((state) => state.serverConfig);
  const accountName = account?.name ?? "";
  const wallets = useOtherAssetsAccount(accountName);

  const chain = normalizeOrderChain(order?.chain);
  const network = swapChainToNetwork(chain);
  const assetId = findSwapAssetId(order?.chain, order?.token);
  const wallet = network && wallets?.networks[network];
  const address = wallet?.address ?? "";
  return {
    accountName,
    accountAddress: account?.shortAddress ?? "",
    networkMode,
    chain,
    network,
    assetId,
    wallet,
    address,
    /** The address that pays, according to the order. */
    payer: order?.user_evm_address?.trim() || address,
    privateKey: wallet?.privateKey,
    asset: assetId && wallet?.assets[assetId],
    contract: getContractAddressByAssetId(networkMode, assetId, config?.otherAssets),
    chainId: network && getOtherAssetsChainId(config, networkMode, network),
    native: swapChainNativeAsset(chain),
    hasConfig: config !== null,
  };
}

export type SwapWallet = ReturnType<typeof useSwapWallet>;

/** Returns the same object until the account, network, or order changes. */
export function useDepositPlace(
  { networkMode, accountAddress, network, address: wallet }: SwapWallet,
  swapId: string,
): DepositPlace {
  return useMemo(
    () => ({ networkMode, swapId, accountAddress, network, wallet }),
    [networkMode, swapId, accountAddress, network, wallet],
  );
}

/** What the wallet needs to pay a deposit directly. Undefined if any of it is missing. */
export function nativeTermsOf(
  { networkMode, network, wallet, asset, privateKey, contract }: SwapWallet,
  order: SwapOrder | undefined,
): NativeDeposit | undefined {
  return order && network && wallet && asset && privateKey && contract
    ? { networkMode, network, order, wallet, asset, contract, privateKey }
    : undefined;
}
