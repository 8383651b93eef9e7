import type { NetworkMode } from "@/base/config/networkModes";
import type { OtherAssetsAssetId } from "@/base/config/otherAssets";
import type { ServerConfig } from "@/base/config/serverConfig";
import type { OtherAssetsHistoryRow } from "../chains/historyRow";
import {
  getNativeOtherAssetId,
  officialTokensOf,
  parseOtherAssetsNetwork,
} from "./assetsOfNetwork";
import {
  getAssetFromOfficialContract,
  hasTokenContractAddress,
  sameContractAddress,
} from "./tokenContracts";

export const TRON_TX_STATUS = { CONFIRMED: "SUCCESS", PENDING: "PENDING" } as const;
/** How long a Tron block can still change, in ms. */
export const TRON_SOLIDIFY_WINDOW_MS = 120_000;

type RowAsset = Pick<OtherAssetsHistoryRow, "contractAddress"> & {
  network: string;
  asset?: string;
};

/** The asset that a history row is about. Undefined for an unofficial token. */
export function resolveOtherAssetsHistoryAsset(
  row: RowAsset,
  networkMode: NetworkMode,
  section: ServerConfig["otherAssets"],
): OtherAssetsAssetId | undefined {
  const network = parseOtherAssetsNetwork(row.network);
  if (!network) return undefined;
  if (hasTokenContractAddress(row.contractAddress)) {
    return getAssetFromOfficialContract(networkMode, network, row.contractAddress, section);
  }
  return officialTokensOf(network).find((id) => id === row.asset) ?? getNativeOtherAssetId(network);
}

/** Whether a row belongs to one asset's history. Tokens are matched by `contractAddress` if it's configured. */
export function matchesOtherAssetsHistory(
  row: RowAsset,
  asset: { assetId: string; network: string; contractAddress?: string },
): boolean {
  const network = parseOtherAssetsNetwork(row.network);
  if (!network || network !== parseOtherAssetsNetwork(asset.network)) return false;
  const isTokenRow = hasTokenContractAddress(row.contractAddress);
  if (asset.assetId === getNativeOtherAssetId(network)) return !isTokenRow;
  return hasTokenContractAddress(asset.contractAddress)
    ? sameContractAddress(row.contractAddress, asset.contractAddress)
    : row.asset === asset.assetId && !isTokenRow;
}

/** Whether a row is still pending on Tron. Such rows are removed from the cache when newly loaded rows are saved. */
export const isTronPendingCacheRow = ({
  network,
  status,
}: Pick<OtherAssetsHistoryRow, "network" | "status">): boolean =>
  network === "tron" && status === TRON_TX_STATUS.PENDING;

/** Where a refresh of Tron's history starts. The latest blocks are always reloaded, since they may have changed. */
export const tronRefreshFromTimestamp = (timestamp: number): number =>
  Math.min(timestamp, Math.max(0, Date.now() - TRON_SOLIDIFY_WINDOW_MS));
