// How the histories of Bitcoin and Zcash are loaded. The newest page also lists unconfirmed payments. If one is no
// longer listed, it's looked up separately, since it may have been confirmed or dropped.
import type { NetworkMode } from "@/base/config/networkModes";
import type { OtherAssetsHistoryRow } from "../../chains/historyRow";
import { pendingRowRules } from "../../chains/utxoHistory";
import { cachedRows, cursorOf, historyStore, saveRows } from "../cachedHistory";
import type { HistoryTarget } from "../historyAdapter";

type Page = {
  txs: OtherAssetsHistoryRow[];
  /** Where the next older page starts. Undefined while nothing is confirmed. */
  cursor?: string;
  hasMoreOlder: boolean;
};

type UtxoChain = {
  network: "bitcoin" | "zcash";
  /** Loads the newest page, or the one after the cursor. */
  readPage(networkMode: NetworkMode, address: string, cursor?: string): Promise<Page>;
  /** Null if the chain no longer knows the transaction, or if it doesn't involve the address. */
  readRow(
    networkMode: NetworkMode,
    txid: string,
    address: string,
  ): Promise<OtherAssetsHistoryRow | null>;
  isForNet(row: OtherAssetsHistoryRow, networkMode: NetworkMode): boolean;
  /** Whether a saved cursor has the right format. */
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
    const oldest = Date.parse(page.txs.at(-1)?.blockTimestamp ?? "");
    if (oldest) store.setOldestRawTimestamp(accountName, cursorKey, oldest);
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
      // If the transaction can't be loaded now, its row stays as it is.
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
    // If loading the newest page has found a gap and moved the cursor in the meantime, leave the cursor there.
    // Otherwise, the gap would be skipped.
    if (cursorIn(target) === cursor) remember(target, page);
    return undefined;
  }

  return { loadLatest, loadOlder };
}
