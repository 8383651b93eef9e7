import { bitcoinNetFor } from "@/base/addresses/bitcoinAddress";
import { getBitcoinTx } from "../../chains/bitcoin/bitcoinApi";
import { getBitcoinOutspend } from "../../chains/bitcoin/bitcoinBroadcast";
import {
  BITCOIN_RESULT_POLL_INTERVAL_MS,
  getBitcoinTransactionOutcome,
  getBitcoinTransactionReceipt,
  getBitcoinTransactions,
  isBitcoinRowForNet,
  parseEsploraTx,
} from "../../chains/bitcoin/bitcoinHistory";
import type { HistoryAdapter } from "../historyAdapter";
import { createUtxoPaging } from "./utxoPaging";
import { summaryOf } from "./utxoReceipt";
import { createOutcomeReader } from "./sentOutcome";

export const {
  loadLatest: loadLatestBitcoinTransactions,
  loadOlder: loadOlderBitcoinTransactions,
} = createUtxoPaging({
  network: "bitcoin",
  /** Continues after the oldest confirmed transaction. */
  async readPage(networkMode, address, afterTxid) {
    const page = await getBitcoinTransactions(networkMode, address, { afterTxid });
    return { ...page, cursor: page.oldestConfirmedTxid };
  },
  async readRow(networkMode, txid, address) {
    const transaction = await getBitcoinTx(networkMode, txid);
    return transaction && parseEsploraTx(transaction, address);
  },
  isForNet: (row, networkMode) => isBitcoinRowForNet(row, bitcoinNetFor(networkMode)),
  isCursor: () => true,
});

export const bitcoinAdapter: HistoryAdapter = {
  loadNewest: loadLatestBitcoinTransactions,
  loadOlder: loadOlderBitcoinTransactions,
  readReceipt: async (networkMode, txid) =>
    summaryOf(await getBitcoinTransactionReceipt(networkMode, txid)),
  readOutcome: createOutcomeReader({
    getOutcome: getBitcoinTransactionOutcome,
    getOutspend: getBitcoinOutspend,
  }),
  recheckDelays: {
    pending: BITCOIN_RESULT_POLL_INTERVAL_MS,
    unknown: BITCOIN_RESULT_POLL_INTERVAL_MS,
  },
};
