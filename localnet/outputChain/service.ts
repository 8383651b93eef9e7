// What the indexers of Bitcoin and Zcash have in common: a ledger for the main net and one for the test net, each
// behind an address of its own.
import type { Call, Desk, Reply } from "../service";
import { outputChainCommands } from "./commands";
import { type ChainRules, openOutputLedger, type OutputLedger } from "./ledger";

const NETWORKS = ["main", "test"] as const;
type Network = (typeof NETWORKS)[number];

type Chain = {
  name: "bitcoin" | "zcash";
  rules: (network: Network) => ChainRules;
  invalidAddress: Reply;
};

export function openOutputChain({ route, journal }: Desk, { name, rules, invalidAddress }: Chain) {
  const ledgers = {
    main: openOutputLedger(rules("main"), journal),
    test: openOutputLedger(rules("test"), journal),
  };
  return {
    serve(
      pattern: string,
      ask: (ledger: OutputLedger, call: Call, network: Network) => unknown,
    ): void {
      const [verb, path] = pattern.split(" ");
      for (const network of NETWORKS) {
        route(`${verb} /net/${network}/${name}${path}`, (call) =>
          ask(ledgers[network], call, network),
        );
      }
    },

    /** At the address that stands in the path. */
    look(ledger: OutputLedger, { params }: Call) {
      const seen = ledger.look(decodeURIComponent(params.address!));
      if (!seen) throw invalidAddress;
      return seen;
    },

    commands: outputChainCommands(ledgers),
  };
}
