// What the indexers of Bitcoin and Zcash have in common: a ledger for mainnet and one for testnet, each with its own
// URL.
import { formatCoins, type TransferFacts, transferPage } from "../factsPage";
import type { Call, ServiceContext, Reply } from "../service";
import { utxoChainCommands } from "./commands";
import type { UtxoLedger, Transaction } from "./ledger";

const NETWORKS = ["main", "test"] as const;
type Network = (typeof NETWORKS)[number];

type Chain = {
  name: "bitcoin" | "zcash";
  invalidAddress: Reply;
  symbol: string;
  addressOf: (network: Network, script: string) => string | undefined;
  /** Where the public explorer of each network shows transactions. */
  explorerPaths: Record<Network, string>;
};

export function createUtxoChainService(
  { route, utxoLedgers }: ServiceContext,
  { name, invalidAddress, ...chain }: Chain,
) {
  const ledgers = {
    main: utxoLedgers.of(name, "main"),
    test: utxoLedgers.of(name, "test"),
  };
  for (const network of NETWORKS) {
    const path = `${name}${chain.explorerPaths[network]}`;
    route(`GET /net/${network}/explorers/${path}/:txid`, ({ params }) => {
      const txid = params.txid ?? "";
      const found = ledgers[network].find(txid);
      return transferPage(txid, found && factsOf(found, network));
    });
  }
  /** Outputs that go back to the payer are change, and don't count as paid. */
  function factsOf({ inputs, outputs, block, fee }: Transaction, network: Network): TransferFacts {
    const payer = inputs[0]?.output.script;
    const paid = outputs.filter(({ script }) => script !== payer);
    const [first = outputs[0]] = paid;
    const nameOf = (script = "") => chain.addressOf(network, script) ?? "none";
    return {
      status: block ? "success" : "pending",
      block: block?.height,
      from: payer ? nameOf(payer) : "coinbase",
      to: nameOf(first?.script),
      amount: formatCoins(
        paid.reduce((sum, { value }) => sum + value, 0n),
        8,
        chain.symbol,
      ),
      fee: formatCoins(fee, 8, chain.symbol),
    };
  }

  return {
    serve(
      pattern: string,
      answer: (ledger: UtxoLedger, call: Call, network: Network) => unknown,
    ): void {
      const [verb, path] = pattern.split(" ");
      for (const network of NETWORKS) {
        route(`${verb} /net/${network}/${name}${path}`, (call) =>
          answer(ledgers[network], call, network),
        );
      }
    },

    /** The activity of the address in the request's path. */
    activityOf(ledger: UtxoLedger, { params }: Call) {
      const found = ledger.activityOf(decodeURIComponent(params.address!));
      if (!found) throw invalidAddress;
      return found;
    },

    commands: utxoChainCommands(ledgers),
  };
}
