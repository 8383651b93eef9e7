import type { ServiceContext } from "../service";
import { createTronLedger, type TronLedger, type TronNetwork } from "./ledger";
import { parseAddress, tronText } from "./transaction";

const usdt = (address: string): TronNetwork["token"] => ({
  address: parseAddress(address)!,
  contract: "Token",
  name: "Tether USD",
  symbol: "USDT",
  decimals: 6,
});

/** The addresses of the USDT contracts, as in the remote configuration. */
export const TRON_TOKENS = {
  main: "TR7NHqjeKQxGTCi8q8ZY4pL8otSzgjLj6t",
  test: "TXYZopYRdj2D9XRtbG411XZZ3kM5VkAeBf",
};

/** The contract that executes gasless transfers. Its initial fee is half a dollar. */
export const TRON_FORWARDER = tronText("0x00000000000000000000000000000000000c0001");
const forwarderOf = (token: string): TronNetwork["others"] => ({
  [parseAddress(TRON_FORWARDER)!]: {
    contract: "USDTForwarder",
    slots: [parseAddress(token)!, 500_000n],
  },
});

/** Each `firstBlock` is that of the public network, since clients identify a network by it. */
const TRON_NETWORKS = {
  main: {
    name: "main",
    firstBlock: "00000000000000001ebf88508a03865c71d452e25f4d51194196a1d22b6653dc",
    token: usdt(TRON_TOKENS.main),
    others: forwarderOf(TRON_TOKENS.main),
  },
  test: {
    name: "test",
    firstBlock: "0000000000000000d698d4192c56cb6be724a558448e2684802de4d6cd8690dc",
    token: usdt(TRON_TOKENS.test),
    others: forwarderOf(TRON_TOKENS.test),
  },
} satisfies Record<string, TronNetwork>;

export type TronLedgers = (net: keyof typeof TRON_NETWORKS) => TronLedger;

export function createTronLedgers({
  journal,
  atEnd,
}: Pick<ServiceContext, "journal" | "atEnd">): TronLedgers {
  const createLedger = (network: TronNetwork) => {
    const ledger = createTronLedger(network, journal);
    atEnd(ledger.end);
    return ledger;
  };
  const ledgers = {
    main: createLedger(TRON_NETWORKS.main),
    test: createLedger(TRON_NETWORKS.test),
  };
  return (net) => ledgers[net];
}
