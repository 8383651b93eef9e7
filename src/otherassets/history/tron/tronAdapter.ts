import { TRON_TX_STATUS } from "../../assets/historyMatch";
import {
  TRANSACTION_RECEIPT_POLL_INTERVAL_MS,
  TRON_TRANSACTION_EXPIRATION_FALLBACK_MS,
} from "../../chains/outcomes";
import { getTronTransactions } from "../../chains/tron/tronHistory";
import { getTronTransactionOutcome } from "../../chains/tron/tronOutcome";
import { getTrxTransactionReceiptWithFallback } from "../../chains/tron/tronReads";
import { PAGE_SIZE } from "../cachedHistory";
import type { HistoryAdapter, HistoryTarget } from "../historyAdapter";
import { loadNewestTronHistory, loadOlderTronHistory, type TronHistoryRequest } from "./tronPaging";

const createPageFetcher =
  ({ networkMode, address, contractAddress }: HistoryTarget) =>
  ({ minTimestamp, maxTimestamp, fingerprint }: TronHistoryRequest & { minTimestamp: number }) =>
    getTronTransactions(
      networkMode,
      address,
      minTimestamp,
      contractAddress ? "trc20" : undefined,
      maxTimestamp,
      PAGE_SIZE,
      contractAddress,
      fingerprint,
    );

export const tronAdapter: HistoryAdapter = {
  loadNewest: (target) => loadNewestTronHistory(target, createPageFetcher(target)),
  async loadOlder(target) {
    await loadOlderTronHistory(target, createPageFetcher(target));
  },

  async readTransfers({ networkMode, address, transferType, contractAddress }) {
    const standard = contractAddress ? "trc20" : undefined;
    const { txs } = await getTronTransactions(
      networkMode,
      address,
      undefined,
      standard,
      undefined,
      undefined,
      contractAddress,
    );
    return txs.filter(
      (row) => row.transferType === transferType && row.status === TRON_TX_STATUS.CONFIRMED,
    );
  },

  async readReceipt(networkMode, hash) {
    const receipt = await getTrxTransactionReceiptWithFallback(networkMode, { hash });
    const { status, fee, blockNumber } = receipt;
    return { status, fee: BigInt(fee), blockHeight: blockNumber > 0 ? blockNumber : undefined };
  },

  readOutcome: ({ networkMode, txHash, timestamp, tronExpiration }) =>
    getTronTransactionOutcome(
      networkMode,
      txHash,
      tronExpiration && Number.isFinite(tronExpiration)
        ? tronExpiration
        : timestamp + TRON_TRANSACTION_EXPIRATION_FALLBACK_MS,
    ),
  recheckDelays: { pending: TRANSACTION_RECEIPT_POLL_INTERVAL_MS },
};
