import { bitcoinNetFor } from "@/base/addresses/bitcoinAddress";
import { getBitcoinTx } from "../../chains/bitcoin/bitcoinApi";
import {
  BITCOIN_RESULT_POLL_INTERVAL_MS,
  getBitcoinTransactionOutcome,
  getBitcoinTransactionReceipt,
  getBitcoinTransactions,
  isBitcoinRowForNet,
  parseEsploraTx,
} from "../../chains/bitcoin/bitcoinHistory";
import type { ChainAdapter } from "../chainAdapter";
import { createOutputPaging } from "./outputPaging";
import { summaryOf } from "./outputReceipt";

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

export const bitcoinAdapter: ChainAdapter = {
  loadNewest: loadLatestBitcoinTransactions,
  loadOlder: loadOlderBitcoinTransactions,
  readReceipt: async (networkMode, txid) =>
    summaryOf(await getBitcoinTransactionReceipt(networkMode, txid)),
  readOutcome: ({ networkMode, txHash, timestamp }) =>
    getBitcoinTransactionOutcome(networkMode, txHash, timestamp),
  lookAgainAfter: {
    pending: BITCOIN_RESULT_POLL_INTERVAL_MS,
    unknown: BITCOIN_RESULT_POLL_INTERVAL_MS,
  },
};
