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
import type { HistoryAdapter } from "../chainAdapter";
import { createOutputPaging } from "./outputPaging";
import { summaryOf } from "./outputReceipt";
import { createOutcomeReader } from "./sentOutcome";

export const {
  loadLatest: loadLatestBitcoinTransactions,
  loadOlder: loadOlderBitcoinTransactions,
} = createOutputPaging({
  network: "bitcoin",
  /** Goes on behind the oldest transaction that is in a block. */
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
  lookAgainAfter: {
    pending: BITCOIN_RESULT_POLL_INTERVAL_MS,
    unknown: BITCOIN_RESULT_POLL_INTERVAL_MS,
  },
};
