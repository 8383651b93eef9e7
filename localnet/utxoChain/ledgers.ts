import type { Network } from "../mainOrTest";
import type { State } from "../state";
import { bitcoinRules } from "./bitcoinRules";
import { createUtxoLedger, type UtxoLedger } from "./ledger";
import { zcashRules } from "./zcashRules";

export type UtxoChainName = "bitcoin" | "zcash";
/** In satoshis per virtual byte. */
type BitcoinFees = {
  /** The indexer's estimate for the next block. Its estimates for later blocks are lower. */
  rate: number;
  /** The lowest rate that the node accepts. */
  lowest: number;
};
export const DEFAULT_BITCOIN_FEES: BitcoinFees = { rate: 6.2, lowest: 1 };

export type UtxoLedgers = ReturnType<typeof createUtxoLedgers>;

export function createUtxoLedgers({ keep, journal }: Pick<State, "keep" | "journal">) {
  const bitcoinFees = keep<Record<Network, BitcoinFees>>("bitcoin-fees", () => ({
    main: DEFAULT_BITCOIN_FEES,
    test: DEFAULT_BITCOIN_FEES,
  }));
  const createLedgers = (net: Network): Record<UtxoChainName, UtxoLedger> => ({
    bitcoin: createUtxoLedger(
      bitcoinRules(net, (name) => bitcoinFees.value[name].lowest),
      journal,
    ),
    zcash: createUtxoLedger(zcashRules(net), journal),
  });
  const ledgers = { main: createLedgers("main"), test: createLedgers("test") };
  return { bitcoinFees, of: (chain: UtxoChainName, net: Network) => ledgers[net][chain] };
}
