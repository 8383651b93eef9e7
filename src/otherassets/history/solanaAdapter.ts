import {
  EVM_TRANSACTION_RECEIPT_RECHECK_INTERVAL_MS,
  TRANSACTION_RECEIPT_POLL_INTERVAL_MS,
} from "../chains/outcomes";
import { getSolanaTransactions, type SolanaHistoryPage } from "../chains/solana/solanaHistory";
import { getSolanaTransactionOutcome } from "../chains/solana/solanaOutcome";
import { getSolanaTransactionReceiptWithFallback } from "../chains/solana/solanaReads";
import { cachedRows, cursorOf, historyStore, PAGE_SIZE, saveRows } from "./cachedHistory";
import type { HistoryAdapter, HistoryTarget } from "./historyAdapter";

/** Saves where the next older page starts. */
function rememberPage(
  { accountName, cursorKey }: HistoryTarget,
  { oldestSignature, oldestRawTimestamp, rawCount }: SolanaHistoryPage,
) {
  const store = historyStore();
  if (oldestSignature) store.setOldestSignature(accountName, cursorKey, oldestSignature);
  if (oldestRawTimestamp) store.setOldestRawTimestamp(accountName, cursorKey, oldestRawTimestamp);
  store.setHasMoreOlder(accountName, cursorKey, rawCount >= PAGE_SIZE);
}

/**
 * If a full page has no known transaction, there may be others between this page and the known ones. Older pages are
 * then loaded again, starting after this one.
 */
export function saveLatestSolanaPage(target: HistoryTarget, page: SolanaHistoryPage): void {
  const known = new Set(cachedRows(target).map(({ uniqueId }) => uniqueId));
  const isGap =
    page.rawCount >= PAGE_SIZE && page.txs.every(({ uniqueId }) => !known.has(uniqueId));
  const hasCursor = !!cursorOf(target, "oldestSignature", target.cursorKey);
  saveRows(target, page.txs);
  if (!hasCursor || isGap) rememberPage(target, page);
}

export const solanaAdapter: HistoryAdapter = {
  async loadNewest(target) {
    const { networkMode, address, isCurrent } = target;
    const page = await getSolanaTransactions(networkMode, address, { limit: PAGE_SIZE });
    if (isCurrent()) saveLatestSolanaPage(target, page);
  },

  async loadOlder(target) {
    const { networkMode, address, cursorKey, isCurrent } = target;
    const before = cursorOf(target, "oldestSignature", cursorKey);
    const page = await getSolanaTransactions(networkMode, address, { before, limit: PAGE_SIZE });
    if (!isCurrent()) return;
    saveRows(target, page.txs);
    // If a refresh has found a gap and moved the cursor in the meantime, leave the cursor there. Otherwise, the gap
    // would be skipped.
    if (cursorOf(target, "oldestSignature", cursorKey) === before) rememberPage(target, page);
  },

  async readReceipt(networkMode, hash) {
    const receipt = await getSolanaTransactionReceiptWithFallback(networkMode, { hash });
    const { status, fee, blockNumber } = receipt;
    return { status, fee: BigInt(fee), blockHeight: blockNumber > 0 ? blockNumber : undefined };
  },

  readOutcome: ({ networkMode, txHash, solanaLastValidBlockHeight }) =>
    getSolanaTransactionOutcome(networkMode, txHash, solanaLastValidBlockHeight),
  recheckDelays: {
    pending: TRANSACTION_RECEIPT_POLL_INTERVAL_MS,
    unknown: EVM_TRANSACTION_RECEIPT_RECHECK_INTERVAL_MS,
  },
};
