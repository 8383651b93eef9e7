// Information about the chain that doesn't need an account.
import { z } from "zod";
import { answerRpc, method } from "../jsonRpc";
import { fingerprintOf } from "../mainChain/addresses";
import { checkDeviceKey, authTokenOf } from "../mainChain/deviceKeys";
import type { Ledger, Transaction } from "../mainChain/ledger";
import { NETWORKS, findNetwork } from "../mainChain/networks";
import { type Call, type ServiceContext, Reply } from "../service";

const noParamsSchema = z.object({});

const outpoint = (owner: string) => ({
  prevutoxring: { outpoints: [{ fingerprint: fingerprintOf(owner) }] },
});

const chainTransaction = (tx: Transaction) => ({
  txid: tx.txid,
  type: tx.kind,
  timestamp: tx.timestamp,
  fee: String(tx.fee),
  blockHeight: tx.height ?? -1,
  input: tx.inputs.length > 0 ? tx.inputs.map((coin) => outpoint(coin.owner)) : [outpoint(tx.from)],
  output: tx.outputs.map((coin) => ({ fingerprint: fingerprintOf(coin.owner) })),
});

const firstVersion = (ledger: Ledger, call: Call) => ({
  kelvsn_chainTransactionGasEstimate: method(noParamsSchema, () => ({ avgGas: 200_000 })),
  // When a user adds a network, the wallet uses this call to check the app ID.
  kelvsn_chainStatus: method(noParamsSchema, () => {
    checkDeviceKey(call, ledger.network);
    return {
      chainId: NETWORKS[ledger.network].chainId,
      latestBlockHeight: ledger.read().height,
    };
  }),
});

const secondVersion = (ledger: Ledger) => ({
  /** If the chain has never seen the transaction, the response has no `result`. */
  kelvsn_chainTransactionView: method(z.object({ txid: z.string() }), ({ txid }) => {
    const tx = ledger.read().transactions.get(txid);
    return tx && chainTransaction(tx);
  }),
  kelvsn_chainMempool: method(noParamsSchema, () => ({
    transactions: ledger.read().waiting.map(chainTransaction),
  })),
  kelvsn_wkelvBridgeInfo: method(noParamsSchema, () => ({
    kelvTreasuryAddresses: [ledger.serviceAddress("bridge")],
  })),
});

export function publicChain({ route, mainChain }: ServiceContext) {
  const serve = (version: string, methodsOf: (ledger: Ledger, call: Call) => object) => {
    for (const door of ["legacy", "node"]) {
      route(`POST /net/:network/${door}/${version}/public`, (call) => {
        if (!authTokenOf(call) && !call.headers["x-api-key"]) {
          return new Reply(401, { error: "The public token is missing." });
        }
        const ledger = mainChain(findNetwork(call.params.network));
        return answerRpc(call, { ...methodsOf(ledger, call) });
      });
    }
  };
  serve("v1", firstVersion);
  serve("v2", secondVersion);
}
