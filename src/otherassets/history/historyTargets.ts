// The histories to load for an account: those of one asset, or all that its home screen combines.
import { replaceEqualDeep } from "@tanstack/react-query";
import type { NetworkMode } from "@/base/config/networkModes";
import {
  type OtherAssetsAsset,
  type OtherAssetsAssetId,
  isEvmNetwork,
  SUPPORTED_OTHER_ASSETS_ASSETS_OPTIONS,
} from "@/base/config/otherAssets";
import { useUserStore } from "@/user/accounts/useUserStore";
import { otherAssetsAccountOf } from "@/user/otherAssets/useOtherAssetsStore";
import { getOtherAssetsNetworkAddress } from "@/user/otherAssets/walletSet";
import { getNativeOtherAssetId } from "../assets/assetsOfNetwork";
import { getContractAddressByAssetId } from "../assets/tokenContracts";
import { hasHistoryService, otherAssetsSection } from "../endpoints/urls";
import type { HistoryTarget } from "./historyAdapter";

export type HistoryOwner = { accountName: string; networkMode: NetworkMode };

const isCoin = ({ standard }: OtherAssetsAsset) => standard === "";

/**
 * The assets whose histories the home screen loads. EVM tokens aren't needed, since these chains list token transfers
 * together with those of the native coin.
 */
const HOME_ASSETS = SUPPORTED_OTHER_ASSETS_ASSETS_OPTIONS.filter(
  (asset) => !isEvmNetwork(asset.network) || isCoin(asset),
);

/** The key of an asset's rows in the cache. */
export const historyKeyOf = (
  accountName: string,
  { id, network }: Pick<OtherAssetsAsset, "id" | "network">,
): string => `${accountName}-${isEvmNetwork(network) ? getNativeOtherAssetId(network) : id}`;

/** On EVM chains, an asset's own page is loaded separately from the chain's full history, so it has its own cursor. */
const detailCursorKeyOf = (accountName: string, asset: OtherAssetsAsset): string =>
  `${accountName}-${asset.id}${isEvmNetwork(asset.network) && isCoin(asset) ? ":native" : ""}`;

/**
 * Returns a function that says whether a response is still wanted. It isn't once the user has switched to another
 * account or network, or once the configuration has changed. The configuration's content is compared, since it's
 * reloaded whenever the user returns to the app, usually without changes.
 */
export function createIsCurrentCheck({ accountName, networkMode }: HistoryOwner): () => boolean {
  const section = otherAssetsSection();
  return () => {
    const { activeUser, currentAccountNetworkMode } = useUserStore.getState();
    return (
      activeUser === accountName &&
      currentAccountNetworkMode === networkMode &&
      section !== undefined &&
      replaceEqualDeep(section, otherAssetsSection()) === section
    );
  };
}

/** The histories that can be loaded, for one asset or for the home screen. */
export function historyTargetsOf(
  { accountName, networkMode }: HistoryOwner,
  assetId?: OtherAssetsAssetId,
): HistoryTarget[] {
  const assets = assetId
    ? SUPPORTED_OTHER_ASSETS_ASSETS_OPTIONS.filter(({ id }) => id === assetId)
    : HOME_ASSETS;
  const account = otherAssetsAccountOf(accountName);
  const isCurrent = createIsCurrentCheck({ accountName, networkMode });
  return assets.flatMap((asset): HistoryTarget[] => {
    const { id, network } = asset;
    const address = getOtherAssetsNetworkAddress(account, network, networkMode);
    const contractAddress = getContractAddressByAssetId(networkMode, id, otherAssetsSection());
    const isKnown = isCoin(asset) || contractAddress !== undefined;
    if (!address || !account?.networks[network]?.assets[id] || !isKnown) return [];
    if (!hasHistoryService(networkMode, network)) return [];
    const isNetworkWide = assetId === undefined && isEvmNetwork(network);
    return [
      {
        accountName,
        networkMode,
        network,
        address,
        txKey: historyKeyOf(accountName, asset),
        cursorKey: isNetworkWide
          ? historyKeyOf(accountName, asset)
          : detailCursorKeyOf(accountName, asset),
        scope: isNetworkWide ? "network" : isCoin(asset) ? "coin" : "token",
        contractAddress,
        // The account may have been deleted, and another one may have taken its name.
        isCurrent: () =>
          isCurrent() &&
          getOtherAssetsNetworkAddress(otherAssetsAccountOf(accountName), network, networkMode) ===
            address,
      },
    ];
  });
}
