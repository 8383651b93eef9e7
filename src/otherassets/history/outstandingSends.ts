import { entryOf } from "@/base/collections/entriesByName";
import type { OtherAssetsAssetId } from "@/base/config/otherAssets";
import { useOtherAssetsLocalTxStore } from "../store/useOtherAssetsLocalTxStore";
import { cachedRows } from "./cachedHistory";
import { type HistoryOwner, historyKeyOf } from "./historyTargets";

/** By then a transfer is listed, or it never will be: one that failed or came too late isn't. */
const MAX_WAIT_MS = 60 * 60_000;

/** Assets of Tron of which this device has sent something that the chain's listing doesn't show yet. */
export function outstandingTronLocalAssetIds(
  { accountName, networkMode }: HistoryOwner,
  assetId?: OtherAssetsAssetId,
): OtherAssetsAssetId[] {
  const sent = (entryOf(useOtherAssetsLocalTxStore.getState().records, accountName) ?? []).filter(
    (record) =>
      record.network === "tron" &&
      record.networkMode === networkMode &&
      Date.now() - record.timestamp < MAX_WAIT_MS &&
      (assetId === undefined || record.assetId === assetId),
  );
  const isListed = ({ txHash, assetId: id }: (typeof sent)[number]) =>
    cachedRows({ accountName, txKey: historyKeyOf(accountName, { id, network: "tron" }) }).some(
      ({ txId }) => txId.toLowerCase() === txHash.toLowerCase(),
    );
  return [...new Set(sent.filter((record) => !isListed(record)).map((record) => record.assetId))];
}
