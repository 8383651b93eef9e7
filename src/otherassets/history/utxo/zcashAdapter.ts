import { zcashNetFor } from "@/base/addresses/zcashAddress";
import { getZcashTx } from "../../chains/zcash/zcashApi";
import { getZcashOutspend } from "../../chains/zcash/zcashBroadcast";
import {
  getZcashTransactionOutcome,
  getZcashTransactionReceipt,
  getZcashTransactions,
  isZcashRowForNet,
  parseBlockbookTx,
  ZCASH_RESULT_POLL_INTERVAL_MS,
} from "../../chains/zcash/zcashHistory";
import type { HistoryAdapter } from "../historyAdapter";
import { createUtxoPaging } from "./utxoPaging";
import { summaryOf } from "./utxoReceipt";
import { createOutcomeReader } from "./sentOutcome";

export const { loadLatest: loadLatestZcashTransactions, loadOlder: loadOlderZcashTransactions } =
  createUtxoPaging({
    network: "zcash",
    /** Pages are numbered from 1, the newest. */
    async readPage(networkMode, address, lastPage = "0") {
      const page = Number(lastPage) + 1;
      const { txs, hasMoreOlder } = await getZcashTransactions(networkMode, address, { page });
      return { txs, hasMoreOlder, cursor: String(page) };
    },
    async readRow(networkMode, txid, address) {
      const transaction = await getZcashTx(networkMode, txid);
      return transaction && parseBlockbookTx(transaction, address);
    },
    isForNet: (row, networkMode) => isZcashRowForNet(row, zcashNetFor(networkMode)),
    isCursor: (text) => /^[1-9]\d{0,8}$/.test(text),
  });

export const zcashAdapter: HistoryAdapter = {
  loadNewest: loadLatestZcashTransactions,
  loadOlder: loadOlderZcashTransactions,
  readReceipt: async (networkMode, txid) =>
    summaryOf(await getZcashTransactionReceipt(networkMode, txid)),
  readOutcome: createOutcomeReader({
    getOutcome: getZcashTransactionOutcome,
    getOutspend: getZcashOutspend,
  }),
  recheckDelays: {
    pending: ZCASH_RESULT_POLL_INTERVAL_MS,
    unknown: ZCASH_RESULT_POLL_INTERVAL_MS,
  },
};
