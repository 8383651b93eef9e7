import { entryOf } from "@/base/collections/entriesByName";
import type { OtherAssetsAssetId } from "@/base/config/otherAssets";
import { useOtherAssetsLocalTxStore } from "../store/useOtherAssetsLocalTxStore";
import { cachedRows } from "./cachedHistory";
import { type HistoryOwner, historyKeyOf } from "./historyTargets";

/** Assets of Tron of which this device has sent something that the chain's listing doesn't show yet. */
export function outstandingTronLocalAssetIds(
  { accountName, networkMode }: HistoryOwner,
  assetId?: OtherAssetsAssetId,
): OtherAssetsAssetId[] {
  const sent = (entryOf(useOtherAssetsLocalTxStore.getState().records, accountName) ?? []).filter(
    (record) =>
      record.network === "tron" &&
      record.networkMode === networkMode &&
      (assetId === undefined || record.assetId === assetId),
  );
  const isListed = ({ txHash, assetId: id }: (typeof sent)[number]) =>
    cachedRows({ accountName, txKey: historyKeyOf(accountName, { id, network: "tron" }) }).some(
      ({ txId }) => txId.toLowerCase() === txHash.toLowerCase(),
    );
  return [...new Set(sent.filter((record) => !isListed(record)).map((record) => record.assetId))];
}
