/*
 * Opens a separate ledger for Bitcoin and for Zcash on each net, and hands out the one that a
 * chain and net name.
 */
import type { Network } from "../mainOrTest";
import type { State } from "../state";
import { bitcoinRules } from "./bitcoinRules";
import { openOutputLedger, type OutputLedger } from "./ledger";
import { zcashRules } from "./zcashRules";

export type OutputChainName = "bitcoin" | "zcash";
/** In satoshis for each virtual byte. */
type BitcoinFees = {
  /** What the indexer tells for the next block; slower ones are cheaper. */
  rate: number;
  /** Nothing cheaper is taken. */
  lowest: number;
};
export const USUAL_BITCOIN_FEES: BitcoinFees = { rate: 6.2, lowest: 1 };

export type OutputLedgers = ReturnType<typeof openOutputLedgers>;

export function openOutputLedgers({ keep, journal }: Pick<State, "keep" | "journal">) {
  const bitcoinFees = keep<Record<Network, BitcoinFees>>("bitcoin-fees", () => ({
    main: USUAL_BITCOIN_FEES,
    test: USUAL_BITCOIN_FEES,
  }));
  // Bitcoin's lowest fee goes in as a function that reads the kept value at each call, so a later
  // change can reach a ledger that is already open.
  const open = (net: Network): Record<OutputChainName, OutputLedger> => ({
    bitcoin: openOutputLedger(
      bitcoinRules(net, (name) => bitcoinFees.value[name].lowest),
      journal,
    ),
    zcash: openOutputLedger(zcashRules(net), journal),
  });
  const ledgers = { main: open("main"), test: open("test") };
  // This only looks up what was opened above: callers naming the same chain and net share one
  // book.
  return { bitcoinFees, of: (chain: OutputChainName, net: Network) => ledgers[net][chain] };
}
