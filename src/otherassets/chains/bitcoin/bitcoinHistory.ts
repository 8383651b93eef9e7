/*
 * Turns the indexer's transactions into history rows for one address and reports the outcome of
 * sent transfers. A page is fetched, each transaction is parsed by itself, and the confirmed ones
 * supply the cursor for the next older page. The shared helpers build the rows, handle pending
 * ones, and make the receipt and outcome functions, while this code supplies the field names,
 * checks, and confirmation count for Bitcoin.
 */
import {
  BITCOIN_DECIMALS,
  type BitcoinNet,
  isBitcoinAddressForNet,
} from "@/base/addresses/bitcoinAddress";
import { fieldsOf } from "@/base/validation/fieldsOf";
import type { NetworkMode } from "@/base/config/networkModes";
import type { OtherAssetsHistoryRow } from "../historyRow";
import { historyRowOf, isRowFor, type HistoryCoin, pendingRowRules } from "../utxoHistory";
import { createUtxoOutcomes } from "../utxoOutcome";
import { isCount, isTxid } from "../unspentOutputs";
import {
  bitcoinAddressPath,
  bitcoinApi,
  type EsploraTx,
  getBitcoinTipHeight,
  getBitcoinTx,
  toSats,
} from "./bitcoinApi";

export { COINBASE_SENDER as BITCOIN_COINBASE_SENDER } from "../utxoHistory";
export { UTXO_TX_STATUS as BITCOIN_TX_STATUS } from "../utxoHistory";
export { BROADCAST_INDEX_GRACE_MS as BITCOIN_BROADCAST_INDEX_GRACE_MS } from "../utxoOutcome";
/** How often a sent transfer is checked until its outcome is known. */
export const BITCOIN_RESULT_POLL_INTERVAL_MS = 30_000;
/** If a page has at least this many confirmed transactions, there may be older ones. */
const BITCOIN_TX_PAGE_MIN = 25;

const BTC: HistoryCoin = {
  asset: "btc",
  network: "bitcoin",
  decimal: BITCOIN_DECIMALS,
  symbol: "BTC",
  unknownSender: "",
  unknownRecipient: null,
};

/**
 * Only a literal true counts. A missing or malformed status leaves the transaction unconfirmed.
 */
const isConfirmed = ({ status }: EsploraTx) => status?.confirmed === true;

/**
 * Some outputs, such as those that carry data, have no address, so that may be missing. The value
 * may not: a bad one throws, and `parseEsploraTx` then drops the whole transaction.
 */
const partyOf = (output: unknown, field: string) => {
  const { scriptpubkey_address: address, value } = fieldsOf(output);
  return {
    address: typeof address === "string" && address ? address : undefined,
    value: toSats(value, field),
  };
};

const numberOf = (value: unknown) => (typeof value === "number" ? value : undefined);

/**
 * Null if the transaction doesn't involve the address or can't be parsed. One bad transaction must not break the page.
 */
export function parseEsploraTx(
  transaction: EsploraTx,
  address: string,
  seenAt = Date.now(),
): OtherAssetsHistoryRow | null {
  try {
    const { txid, status, vin, vout } = transaction;
    // The cast isn't a check. If `vin` isn't an array, the call throws and the catch below returns
    // null.
    const inputs = (vin as unknown[]).map((input, index) => {
      const { prevout, is_coinbase: coinbase } = fieldsOf(input);
      // A coinbase input creates new coins and has no previous output, so it counts as 0 and is
      // recognized by its flag.
      const spent = prevout ? partyOf(prevout, `vin[${index}].prevout.value`) : { value: 0n };
      return { ...spent, isCoinbase: coinbase === true };
    });
    const outputs = (vout as unknown[]).map((output, index) =>
      partyOf(output, `vout[${index}].value`),
    );
    // Undefined marks the row as not yet in a block. A confirmed transaction still gets a block if
    // its height or time is missing.
    const block = isConfirmed(transaction)
      ? { height: numberOf(status?.block_height), time: numberOf(status?.block_time) }
      : undefined;
    return historyRowOf({ txid, inputs, outputs, block }, address, BTC, seenAt) ?? null;
  } catch {
    return null;
  }
}

export type BitcoinHistoryPage = {
  txs: OtherAssetsHistoryRow[];
  /**
   * Counts what the indexer sent, so it can be higher than the number of confirmed rows in `txs`.
   */
  confirmedCount: number;
  /** The cursor for the next older page. */
  oldestConfirmedTxid?: string;
  /**
   * A guess from the page size: an address with exactly 25 confirmed transactions gives true, and
   * the next page is then empty and gives false.
   */
  hasMoreOlder: boolean;
};

/** The newest page, or the confirmed transactions older than `afterTxid`. */
export async function getBitcoinTransactions(
  networkMode: NetworkMode,
  address: string,
  { afterTxid }: { afterTxid?: string } = {},
): Promise<BitcoinHistoryPage> {
  // The cursor becomes part of the path, so its form is checked first.
  if (afterTxid !== undefined && !isTxid(afterTxid)) throw new Error("Invalid Bitcoin txid cursor");
  const list = `${bitcoinAddressPath(networkMode, address)}/txs`;
  // Without a cursor, the list also contains unconfirmed transactions. The `/chain/` path
  // continues below the cursor with confirmed ones only.
  const path = afterTxid === undefined ? list : `${list}/chain/${afterTxid}`;
  const answer = await bitcoinApi(networkMode, "address-txs", { path });
  if (!Array.isArray(answer)) throw new Error("Invalid Bitcoin transaction page");
  // Read once, so that all rows of the page share the same time.
  const seenAt = Date.now();
  const transactions = answer.map(fieldsOf) as EsploraTx[];
  // Taken before parsing. If it were taken from the rows, a dropped transaction could lower the
  // count below 25 and end the paging early, or move the cursor.
  const confirmed = transactions.filter(isConfirmed);
  return {
    txs: transactions
      .map((transaction) => parseEsploraTx(transaction, address, seenAt))
      .filter((row) => row !== null),
    confirmedCount: confirmed.length,
    oldestConfirmedTxid: confirmed.at(-1)?.txid,
    hasMoreOlder: confirmed.length >= BITCOIN_TX_PAGE_MIN,
  };
}

export const { isPending: isBitcoinPendingTransaction, keepFirstSeen: keepBitcoinFirstSeen } =
  pendingRowRules("bitcoin");

export const isBitcoinRowForNet = (row: OtherAssetsHistoryRow, net: BitcoinNet) =>
  isRowFor("bitcoin", row, (address) => isBitcoinAddressForNet(address, net));

export const {
  getReceipt: getBitcoinTransactionReceipt,
  getOutcome: getBitcoinTransactionOutcome,
} = createUtxoOutcomes<EsploraTx>({
  chain: "Bitcoin",
  getTx: getBitcoinTx,
  isConfirmed,
  // A missing fee throws, so it's never shown as zero.
  feeOf: ({ fee }) => toSats(fee, "fee"),
  // A block counts as its own first confirmation: with the tip at 850000 and the transaction in
  // block 849998, the result is 3. If the tip is read as 849990, the formula gives -7, which is
  // raised to 1 because the transaction is known to be in a block.
  async blockInfoOf(networkMode, { status }) {
    const blockNumber = status?.block_height;
    if (!isCount(blockNumber)) throw new Error("Invalid Bitcoin block height");
    // The tip height may come from another URL, which may lag behind.
    const confirmations = Math.max(1, (await getBitcoinTipHeight(networkMode)) - blockNumber + 1);
    return { blockNumber, confirmations };
  },
});
