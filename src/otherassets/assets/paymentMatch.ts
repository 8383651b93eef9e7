// Outside services identify a payment currency by chain ID and symbol. This module finds the wallet's asset for it.
import { entryOf } from "@/base/collections/entriesByName";
import type { NetworkMode } from "@/base/config/networkModes";
import {
  type OtherAssetsAssetId,
  type OtherAssetsNetwork,
  SUPPORTED_OTHER_ASSETS_NETWORK,
} from "@/base/config/otherAssets";
import type { ServerConfig } from "@/base/config/serverConfig";
import type { OtherAssetsAccount } from "@/user/otherAssets/otherAssetsAccount";
import { getOtherAssetsChainId } from "../endpoints/chainGuards";
import { assetWithSymbol } from "./assetsOfNetwork";

type Config = ServerConfig | null | undefined;

export function getOtherAssetsMatch(
  chainId: number | undefined,
  symbol: string,
  networkMode: NetworkMode,
  serverConfig: Config,
): { asset: OtherAssetsAssetId; network: OtherAssetsNetwork } | undefined {
  if (chainId === undefined || !Number.isSafeInteger(chainId) || chainId <= 0) return undefined;
  const network = Object.values(SUPPORTED_OTHER_ASSETS_NETWORK).find(
    (candidate) => getOtherAssetsChainId(serverConfig, networkMode, candidate) === chainId,
  );
  const asset = network && assetWithSymbol(network, symbol);
  return asset && { asset, network };
}

/** Older accounts have no network mode and count as being on every network. */
export const isOtherAssetsAccountOnNetwork = (
  account: OtherAssetsAccount | null | undefined,
  networkMode: NetworkMode,
): account is OtherAssetsAccount =>
  !!account && (!account.networkMode || account.networkMode === networkMode);

const WHOLE_NUMBER = /^\d+$/;

/** `amount` is in base units. */
export function hasEnoughOtherAssetsBalance(
  account: OtherAssetsAccount | null | undefined,
  chainId: number | undefined,
  symbol: string,
  amount: string,
  networkMode: NetworkMode,
  serverConfig: Config,
): boolean {
  if (!isOtherAssetsAccountOnNetwork(account, networkMode)) return false;
  const match = getOtherAssetsMatch(chainId, symbol, networkMode, serverConfig);
  if (!match) return false;
  const wallet = entryOf(account.networks, match.network);
  const balance = (wallet && entryOf(wallet.assets, match.asset)?.balance) ?? "0";
  return (
    WHOLE_NUMBER.test(balance) && WHOLE_NUMBER.test(amount) && BigInt(balance) >= BigInt(amount)
  );
}
