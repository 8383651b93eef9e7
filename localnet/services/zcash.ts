// Zcash's transparent addresses, behind an indexer with the Blockbook API.
import {
  type Output,
  type UtxoLedger,
  BroadcastError,
  type Transaction,
} from "../utxoChain/ledger";
import { createUtxoChainService } from "../utxoChain/service";
import { BRANCH_ID, zcashAddressOf, type ZcashNetwork } from "../utxoChain/zcashRules";
import { type ServiceContext, Reply } from "../service";

/**
 * Answers Blockbook requests from a UTXO ledger that the shared chain service provides. `serve`
 * hands each handler the ledger, the call and the network, and `activityOf` finds what belongs to
 * the address in the path. The handlers only translate: amounts become decimal strings, times
 * become seconds, and scripts become addresses through `partyOf`. `transactionJson` serves both
 * the single transaction and the detailed address page, so the two have the same shape. Only
 * `sendtx` changes the ledger.
 */
const GENESIS: Record<ZcashNetwork, string> = {
  main: "00040fe8ec8471911baa1db1266ea15dd06b4a8a5c453883c000b031973dce08",
  test: "05a60a92d99d85997cce3b87616c089f6124d7342af37106edc76126334a2c38",
};

const errorReply = (status: number, error: string) => new Reply(status, { error });

export function zcash(context: ServiceContext) {
  const { serve, activityOf, commands } = createUtxoChainService(context, {
    name: "zcash",
    invalidAddress: errorReply(400, "Invalid address"),
    symbol: "ZEC",
    addressOf: zcashAddressOf,
    explorerPaths: { main: "/transactions", test: "/tx/ZECTEST" },
  });

  // Inputs and outputs share this form. A script without an address still shows its value, with an
  // empty address list.
  const partyOf = (network: ZcashNetwork, { script, value }: Output) => {
    const address = zcashAddressOf(network, script);
    return { value: String(value), addresses: address ? [address] : [], isAddress: !!address };
  };
  const sumOf = (outputs: Output[]) => outputs.reduce((sum, { value }) => sum + value, 0n);

  // A transaction without a block has height -1, 0 confirmations, and the time it was first seen.
  // The block at the tip counts as one confirmation: at height 120, a transaction in block 118 has
  // 120 - 118 + 1 = 3.
  const transactionJson = (
    ledger: UtxoLedger,
    network: ZcashNetwork,
    { txid, inputs, outputs, isCoinbase, fee, block, seenAt }: Transaction,
  ) => ({
    txid,
    vin: isCoinbase
      ? [{ n: 0, isAddress: false, coinbase: "04ffff001d" }]
      : inputs.map((input, n) => ({
          txid: input.txid,
          vout: input.vout,
          n,
          ...partyOf(network, input.output),
        })),
    vout: outputs.map((output, n) => {
      // For an unspent output this is undefined, and both spending fields are left out.
      const spentTxId = ledger.spenderOf(txid, n);
      return { n, ...partyOf(network, output), ...(spentTxId && { spent: true, spentTxId }) };
    }),
    blockHeight: block?.height ?? -1,
    confirmations: block ? ledger.read().height - block.height + 1 : 0,
    blockTime: Math.floor((block?.time ?? seenAt) / 1000),
    fees: String(fee),
  });

  serve("GET /api/v2/block-index/0", (_, __, network) => ({ blockHash: GENESIS[network] }));

  serve("GET /api/v2", (ledger) => {
    const { height } = ledger.read();
    // Hexadecimal without a "0x" prefix. Both consensus fields get the same value, so no rule
    // change is announced for the next block.
    const nextblock = BRANCH_ID.toString(16);
    return {
      blockbook: { coin: "Zcash", inSync: true, bestHeight: height },
      backend: { blocks: height, consensus: { chaintip: nextblock, nextblock } },
    };
  });

  serve("GET /api/v2/address/:address", (ledger, call, network) => {
    const { script, transactions } = activityOf(ledger, call);
    // Compares scripts, not address texts, because outputs in the ledger carry only a script.
    const mine = (outputs: Output[]) => sumOf(outputs.filter((output) => output.script === script));
    // What the script received minus what it spent in these transactions. The result can be
    // negative for pending ones: spending an output of 5 with 3 in change gives 3 - 5 = -2.
    const balanceOf = (list: Transaction[]) =>
      mine(list.flatMap(({ outputs }) => outputs)) -
      mine(list.flatMap(({ inputs }) => inputs.map(({ output }) => output)));
    const page = Number(call.query.get("page") ?? 1);
    const pageSize = Number(call.query.get("pageSize") ?? 1000);
    // Pages count from 1, so page 2 with size 1000 takes items 1000 to 1999. A page past the end
    // is empty, while the balances below still cover the whole history.
    const listed = transactions.slice((page - 1) * pageSize, page * pageSize);
    return {
      address: call.params.address,
      page,
      totalPages: Math.max(1, Math.ceil(transactions.length / pageSize)),
      balance: String(balanceOf(transactions.filter(({ block }) => block))),
      unconfirmedBalance: String(balanceOf(transactions.filter(({ block }) => !block))),
      ...(call.query.get("details") === "txs"
        ? {
            transactions: listed.map((transaction) =>
              transactionJson(ledger, network, transaction),
            ),
          }
        : { txids: listed.map(({ txid }) => txid) }),
    };
  });

  // Pending outputs are listed too, with 0 confirmations.
  serve("GET /api/v2/utxo/:address", (ledger, call) =>
    activityOf(ledger, call).unspent.map(
      ({ txid, vout, output, transaction: { block, isCoinbase } }) => ({
        txid,
        vout,
        value: String(output.value),
        confirmations: block ? ledger.read().height - block.height + 1 : 0,
        ...(isCoinbase && { coinbase: true }),
      }),
    ),
  );

  serve("GET /api/v2/tx/:txid", (ledger, { params }, network) => {
    const found = ledger.find(params.txid!);
    if (!found) return errorReply(400, `Transaction '${params.txid}' not found`);
    return transactionJson(ledger, network, found);
  });

  serve("POST /api/v2/sendtx/", (ledger, { body }) => {
    try {
      return { result: ledger.send(String(body).trim()) };
    } catch (error) {
      // Only the ledger's own rejection becomes a 400 reply with its message. Other errors are
      // passed on, so that a bug doesn't look like a rejected transaction.
      if (!(error instanceof BroadcastError)) throw error;
      return errorReply(400, error.message);
    }
  });

  return commands;
}
