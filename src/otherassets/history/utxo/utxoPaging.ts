// How the histories of Bitcoin and Zcash are read. Their newest page also lists what waits for a block; a payment that
// is gone from it is looked up by itself, since it may have been paid or dropped.
import type { NetworkMode } from "@/base/config/networkModes";
import type { OtherAssetsHistoryRow } from "../../chains/historyRow";
import { pendingRowRules } from "../../chains/utxoHistory";
import { cachedRows, cursorOf, historyStore, saveRows } from "../cachedHistory";
import type { HistoryTarget } from "../historyAdapter";

type Page = {
  txs: OtherAssetsHistoryRow[];
  /** Where the next older page begins; missing while nothing is in a block. */
  cursor?: string;
  hasMoreOlder: boolean;
};

type UtxoChain = {
  network: "bitcoin" | "zcash";
  /** The newest page, or the one behind the cursor. */
  readPage(networkMode: NetworkMode, address: string, cursor?: string): Promise<Page>;
  /** Null when the chain doesn't know it any more, or it is none of the address's. */
  readRow(
    networkMode: NetworkMode,
    txid: string,
    address: string,
  ): Promise<OtherAssetsHistoryRow | null>;
  isForNet(row: OtherAssetsHistoryRow, networkMode: NetworkMode): boolean;
  /** What a stored cursor must look like. */
  isCursor(text: string): boolean;
};

export function createUtxoPaging(chain: UtxoChain) {
  const { isPending, keepFirstSeen } = pendingRowRules(chain.network);

  const cursorIn = (target: HistoryTarget): string | undefined => {
    const cursor = cursorOf(target, "oldestSignature", target.cursorKey);
    return cursor && chain.isCursor(cursor) ? cursor : undefined;
  };

  const remember = ({ accountName, cursorKey }: HistoryTarget, page: Page) => {
    const store = historyStore();
    if (page.cursor) store.setOldestSignature(accountName, cursorKey, page.cursor);
    store.setHasMoreOlder(accountName, cursorKey, page.hasMoreOlder);
  };

  const remove = ({ accountName, txKey }: HistoryTarget, rows: readonly OtherAssetsHistoryRow[]) =>
    historyStore().removeTransactions(
      accountName,
      txKey,
      rows.map(({ uniqueId }) => uniqueId),
    );

  const save = (target: HistoryTarget, rows: readonly OtherAssetsHistoryRow[]) =>
    saveRows(target, keepFirstSeen(rows, cachedRows(target)));

  function dropOtherNet(target: HistoryTarget) {
    const others = cachedRows(target).filter((row) => !chain.isForNet(row, target.networkMode));
    if (others.length === 0) return;
    remove(target, others);
    historyStore().setOldestSignature(target.accountName, target.cursorKey, "");
  }

  async function settleMissingPending(target: HistoryTarget, listed: ReadonlySet<string>) {
    const { networkMode, address, isCurrent } = target;
    for (const row of cachedRows(target)) {
      if (!isPending(row) || listed.has(row.uniqueId)) continue;
      // What can't be read now stays as it is.
      const found = await chain.readRow(networkMode, row.txId, address).catch(() => undefined);
      if (!isCurrent()) return;
      if (found) save(target, [found]);
      else if (found === null) remove(target, [row]);
    }
  }

  async function loadLatest(target: HistoryTarget): Promise<void> {
    dropOtherNet(target);
    const page = await chain.readPage(target.networkMode, target.address);
    if (!target.isCurrent()) return;
    const known = new Set(
      cachedRows(target)
        .filter((row) => !isPending(row))
        .map(({ uniqueId }) => uniqueId),
    );
    const isGap = page.hasMoreOlder && page.txs.every(({ uniqueId }) => !known.has(uniqueId));
    save(target, page.txs);
    if (!cursorIn(target) || isGap) remember(target, page);
    await settleMissingPending(target, new Set(page.txs.map(({ uniqueId }) => uniqueId)));
  }

  async function loadOlder(target: HistoryTarget): Promise<void> {
    dropOtherNet(target);
    const cursor = cursorIn(target);
    if (!cursor) return loadLatest(target);
    const page = await chain.readPage(target.networkMode, target.address, cursor);
    if (!target.isCurrent()) return undefined;
    save(target, page.txs);
    // A newest page that left a gap has set the cursor back meanwhile.
    if (cursorIn(target) === cursor) remember(target, page);
    return undefined;
  }

  return { loadLatest, loadOlder };
}
