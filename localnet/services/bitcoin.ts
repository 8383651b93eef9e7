// Bitcoin, behind an indexer with the Esplora API.
import { z } from "zod";
import { networkSchema } from "../mainOrTest";
import { bitcoinAddressOf, type BitcoinNetwork } from "../utxoChain/bitcoinRules";
import { type Output, BroadcastError, type Transaction } from "../utxoChain/ledger";
import { DEFAULT_BITCOIN_FEES } from "../utxoChain/ledgers";
import { createUtxoChainService } from "../utxoChain/service";
import { type ServiceContext, Reply } from "../service";

/**
 * The hash of block 0, by which a client can tell the networks apart. The test network is signet,
 * as in the explorer's path below.
 */
const GENESIS: Record<BitcoinNetwork, string> = {
  main: "000000000019d6689c085ae165831e934ff763ae46a2a6c172b3f1b60a8ce26f",
  test: "00000008819873e925422c1ff0f99f7cc9bbb232af63a077a480a3633bee1ef6",
};
/**
 * How many confirmed transactions are in one page of an address's history.
 */
const PAGE_SIZE = 25;

/**
 * For bare values and errors, which this API sends as plain text. A handler's plain result would
 * go out as JSON.
 */
const textReply = (status: number, body: string) =>
  new Reply(status, body, { "content-type": "text/plain" });
const notFound = (what: string) => textReply(404, `${what} not found`);

/**
 * A rate that's left out goes back to its default, not to the one in use.
 */
const feesSchema = z.strictObject({
  network: networkSchema,
  rate: z.number().positive().default(DEFAULT_BITCOIN_FEES.rate),
  lowest: z.number().positive().default(DEFAULT_BITCOIN_FEES.lowest),
});

export function bitcoin(context: ServiceContext) {
  // The same saved value that the ledgers offer to other services, so `changeFees` isn't limited
  // to the estimates shown here.
  const fees = context.utxoLedgers.bitcoinFees;
  const { serve, activityOf, commands } = createUtxoChainService(context, {
    name: "bitcoin",
    invalidAddress: textReply(400, "Invalid Bitcoin address"),
    symbol: "BTC",
    addressOf: bitcoinAddressOf,
    explorerPaths: { main: "/tx", test: "/signet/tx" },
  });

  // JSON can't hold a bigint. The conversion is exact, because all bitcoins together are about
  // 2.1e15 satoshis, below the limit of 2^53 for whole numbers.
  const outputOf = (network: BitcoinNetwork, { script, value }: Output) => ({
    scriptpubkey: script,
    scriptpubkey_address: bitcoinAddressOf(network, script),
    value: Number(value),
  });
  // The ledger's times are in milliseconds, the API's in seconds. A transaction without a block is
  // still waiting.
  const statusOf = ({ block }: Transaction) =>
    block
      ? { confirmed: true, block_height: block.height, block_time: block.time / 1000 }
      : { confirmed: false };
  // A coinbase transaction spends no earlier output, so it gets Bitcoin's conventional input: a
  // txid of zeros and the highest possible output number. Other inputs include the output they
  // spend, which shows the sender and the value.
  const transactionJson = (network: BitcoinNetwork, transaction: Transaction) => ({
    txid: transaction.txid,
    fee: Number(transaction.fee),
    status: statusOf(transaction),
    vin: transaction.isCoinbase
      ? [{ txid: "0".repeat(64), vout: 0xffffffff, prevout: null, is_coinbase: true }]
      : transaction.inputs.map(({ txid, vout, output }) => ({
          txid,
          vout,
          prevout: outputOf(network, output),
          is_coinbase: false,
        })),
    vout: transaction.outputs.map((output) => outputOf(network, output)),
  });

  serve("GET /block-height/0", (_, __, network) => textReply(200, GENESIS[network]));
  serve("GET /blocks/tip/height", (ledger) => textReply(200, String(ledger.read().height)));
  // The keys are the number of blocks within which a transaction should confirm. The slower rates
  // keep a fixed ratio to the fastest: at 12.4, they are 8.1, 5 and 2.
  serve("GET /fee-estimates", (_, __, network) => {
    const rate = Number(
      (fees.value[network].rate * context.weather.level("bitcoin", 0.3)).toFixed(3),
    );
    const share = (part: number) => Number(((rate * part) / 6.2).toFixed(3));
    return { "1": rate, "3": share(4.05), "6": share(2.5), "144": share(1) };
  });

  serve("GET /address/:address", (ledger, call) => {
    const { script, transactions } = activityOf(ledger, call);
    // Counts only what belongs to this address. If a transaction pays 30 to it and 70 to another,
    // the 30 is added. Spent coins are found through the outputs that the inputs refer to, so the
    // balance is funded minus spent.
    const statsOf = (list: Transaction[]) => {
      const sum = (outputs: Output[]) =>
        Number(
          outputs.reduce((all, output) => all + (output.script === script ? output.value : 0n), 0n),
        );
      return {
        funded_txo_sum: sum(list.flatMap(({ outputs }) => outputs)),
        spent_txo_sum: sum(list.flatMap(({ inputs }) => inputs.map(({ output }) => output))),
        tx_count: list.length,
      };
    };
    return {
      address: call.params.address,
      chain_stats: statsOf(transactions.filter(({ block }) => block)),
      mempool_stats: statsOf(transactions.filter(({ block }) => !block)),
    };
  });

  // Includes outputs of waiting transactions. The status tells them apart.
  serve("GET /address/:address/utxo", (ledger, call) =>
    activityOf(ledger, call).unspent.map(({ txid, vout, output, transaction }) => ({
      txid,
      vout,
      value: Number(output.value),
      status: statusOf(transaction),
    })),
  );

  // The first page has all waiting transactions and up to 25 confirmed ones: with 2 waiting, it
  // ends after 27. This relies on the waiting ones being first in the list.
  serve("GET /address/:address/txs", (ledger, call, network) => {
    const { transactions } = activityOf(ledger, call);
    const waiting = transactions.filter(({ block }) => !block);
    const page = transactions.slice(0, waiting.length + PAGE_SIZE);
    return page.map((transaction) => transactionJson(network, transaction));
  });

  // Continues after the last transaction that the client has. If that's at index 24, the page
  // covers 25 to 49. An unknown ID gives index -1, and so the first page.
  serve("GET /address/:address/txs/chain/:txid", (ledger, call, network) => {
    const confirmed = activityOf(ledger, call).transactions.filter(({ block }) => block);
    const last = confirmed.findIndex(({ txid }) => txid === call.params.txid);
    return confirmed
      .slice(last + 1, last + 1 + PAGE_SIZE)
      .map((found) => transactionJson(network, found));
  });

  serve("GET /tx/:txid", (ledger, { params }, network) => {
    const found = ledger.find(params.txid!);
    return found ? transactionJson(network, found) : notFound("Transaction");
  });

  serve("GET /tx/:txid/outspend/:vout", (ledger, { params }) => {
    const { txid = "", vout } = params;
    // Without this check, an output that doesn't exist would be reported as unspent.
    if (!ledger.find(txid)?.outputs[Number(vout)]) return notFound("Transaction");
    const spender = ledger.spenderOf(txid, Number(vout));
    return spender ? { spent: true, txid: spender } : { spent: false };
  });

  serve("POST /tx", (ledger, { body }) => {
    try {
      return textReply(200, ledger.send(String(body).trim()));
    } catch (error) {
      // Only a `BroadcastError` means that the ledger refused the transaction, and its message
      // goes to the client. Other errors are passed on.
      if (!(error instanceof BroadcastError)) throw error;
      return textReply(400, `sendrawtransaction RPC error: ${error.message}`);
    }
  });

  return {
    ...commands,
    /** In satoshis per virtual byte. */
    changeFees(input: z.input<typeof feesSchema> = {}) {
      const { network, ...changed } = feesSchema.parse(input);
      // Replaces both rates of one network and leaves the other network's alone.
      fees.set({ ...fees.value, [network]: changed });
    },
  };
}
