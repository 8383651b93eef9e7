// How an address's transactions on Tron are loaded. The next page is requested by fingerprint, or else by time. Pages
// also contain records that aren't transfers. The newest records may still change or be missing, so the last two
// minutes are always loaded again. Times are in ms.
import { isTronPendingCacheRow, tronRefreshFromTimestamp } from "../../assets/historyMatch";
import type { OtherAssetsHistoryRow } from "../../chains/historyRow";
import type { TronHistoryPage } from "../../chains/tron/tronHistory";
import {
  cachedRows,
  cursorOf,
  historyStore,
  MAX_REQUESTS,
  newerKeyOf,
  PAGE_SIZE,
  saveRows,
} from "../cachedHistory";
import type { HistoryTarget } from "../historyAdapter";

/** If neither is set, the newest page is requested. */
export type TronHistoryRequest = { fingerprint?: string; maxTimestamp?: number };
type FetchPage = (
  request: TronHistoryRequest & { minTimestamp: number },
) => Promise<TronHistoryPage>;

export function saveTronRows(target: HistoryTarget, rows: readonly OtherAssetsHistoryRow[]): void {
  const pending = cachedRows(target).filter(isTronPendingCacheRow);
  const ids = pending.map(({ uniqueId }) => uniqueId);
  historyStore().removeTransactions(target.accountName, target.txKey, ids);
  saveRows(target, rows);
}

/** If the fingerprint is null, the history continues by time. If it's undefined, it starts with the newest page. */
export function nextTronHistoryRequest(
  fingerprint: string | null | undefined,
  oldest: number | undefined,
): TronHistoryRequest {
  if (fingerprint) return { fingerprint };
  return fingerprint === null && oldest !== undefined && oldest > 1
    ? { maxTimestamp: oldest - 1 }
    : {};
}

const isSameRequest = (a: TronHistoryRequest | undefined, b: TronHistoryRequest) =>
  a !== undefined && a.fingerprint === b.fingerprint && a.maxTimestamp === b.maxTimestamp;

const newestTimeOf = (rows: readonly OtherAssetsHistoryRow[]): number | undefined => {
  const times = rows
    .map(({ blockTimestamp }) => Date.parse(blockTimestamp ?? ""))
    .filter((time) => !Number.isNaN(time));
  return times.length > 0 ? Math.max(...times) : undefined;
};

/** Saves where the next older page starts. */
export function rememberTronPage(
  { accountName }: HistoryTarget,
  key: string,
  { rawCount, fingerprint, oldestRawTimestamp }: TronHistoryPage,
  sentFingerprint: string | undefined,
): void {
  const store = historyStore();
  const isFull = rawCount >= PAGE_SIZE;
  const goesOn = isFull && fingerprint && fingerprint !== sentFingerprint;
  store.setHasMoreOlder(accountName, key, isFull);
  store.setTronFingerprint(accountName, key, goesOn ? fingerprint : null);
  if (oldestRawTimestamp !== undefined) {
    store.setOldestRawTimestamp(accountName, key, oldestRawTimestamp);
  }
}

/**
 * Loads older pages until one has a transfer, but at most `MAX_REQUESTS`. Resolves to the time of the newest transfer
 * found.
 */
export async function loadOlderTronHistory(
  target: HistoryTarget,
  fetchPage: FetchPage,
  from: TronHistoryRequest = nextTronHistoryRequest(
    cursorOf(target, "tronFingerprint", target.cursorKey),
    cursorOf(target, "oldestRawTimestamp", target.cursorKey),
  ),
): Promise<number | undefined> {
  const { cursorKey, isCurrent } = target;
  let request = from;
  let previous: TronHistoryRequest | undefined;
  for (let requests = 0; requests < MAX_REQUESTS; requests += 1) {
    if (isSameRequest(previous, request)) return undefined;
    const page = await fetchPage({ ...request, minTimestamp: 0 });
    if (!isCurrent()) return undefined;
    if (page.txs.length > 0) saveTronRows(target, page.txs);
    rememberTronPage(target, cursorKey, page, request.fingerprint);
    if (page.txs.length > 0 || page.rawCount < PAGE_SIZE) return newestTimeOf(page.txs);
    previous = request;
    request = nextTronHistoryRequest(
      cursorOf(target, "tronFingerprint", cursorKey),
      cursorOf(target, "oldestRawTimestamp", cursorKey),
    );
  }
  return undefined;
}

/** `lastTimestamp` only advances once there's no gap between it and the newest transfer. */
async function loadNewerTronHistory(
  target: HistoryTarget,
  lastTimestamp: number,
  fetchPage: FetchPage,
): Promise<void> {
  const { accountName, cursorKey, isCurrent } = target;
  const newerKey = newerKeyOf(cursorKey);
  const store = historyStore();
  const minTimestamp = tronRefreshFromTimestamp(lastTimestamp);
  let request = nextTronHistoryRequest(
    cursorOf(target, "tronFingerprint", newerKey),
    cursorOf(target, "oldestRawTimestamp", newerKey),
  );
  const saveCursor = ({ fingerprint, maxTimestamp }: TronHistoryRequest) => {
    store.setTronFingerprint(accountName, newerKey, fingerprint ?? null);
    store.setOldestRawTimestamp(accountName, newerKey, maxTimestamp ? maxTimestamp + 1 : 0);
  };

  saveTronRows(target, []);
  for (let requests = 0; requests < MAX_REQUESTS; requests += 1) {
    const page = await fetchPage({ ...request, minTimestamp });
    if (!isCurrent()) return;
    if (page.txs.length > 0) saveTronRows(target, page.txs);
    const { rawCount, fingerprint, oldestRawTimestamp: oldest } = page;
    if (rawCount < PAGE_SIZE || (oldest !== undefined && oldest <= minTimestamp)) {
      saveCursor({});
      const newest = newestTimeOf(cachedRows(target));
      if (newest !== undefined && newest > lastTimestamp) {
        store.setLastTimestamp(accountName, cursorKey, newest);
      }
      return;
    }
    const isNew = fingerprint && fingerprint !== request.fingerprint;
    const next = isNew ? { fingerprint } : nextTronHistoryRequest(null, oldest);
    // If the service keeps returning the same page, the next refresh starts with the newest one.
    if (isSameRequest(request, next)) return saveCursor({});
    request = next;
  }
  saveCursor(request);
}

/** Loads the first transfers, or what's new since the last time. */
export async function loadNewestTronHistory(
  target: HistoryTarget,
  fetchPage: FetchPage,
): Promise<void> {
  const { accountName, cursorKey, isCurrent } = target;
  const lastTimestamp = cursorOf(target, "lastTimestamp", cursorKey);
  if (lastTimestamp) return loadNewerTronHistory(target, lastTimestamp, fetchPage);
  const newest = await loadOlderTronHistory(target, fetchPage, {});
  if (newest !== undefined && isCurrent()) {
    historyStore().setLastTimestamp(accountName, cursorKey, newest);
  }
  return undefined;
}
