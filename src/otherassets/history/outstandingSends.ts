import { entryOf } from "@/base/collections/entriesByName";
import type { OtherAssetsAssetId } from "@/base/config/otherAssets";
import { useOtherAssetsLocalTxStore } from "../store/useOtherAssetsLocalTxStore";
import { cachedRows } from "./cachedHistory";
import { type HistoryOwner, historyKeyOf } from "./historyTargets";

/** How long to wait for a transfer to be listed. Expired transfers and failed token transfers never are. */
const MAX_WAIT_MS = 60 * 60_000;

/** The assets of this device's Tron transfers that Tron's history doesn't list yet. */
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
