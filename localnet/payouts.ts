// How services pay out native coins, from funds that never run out.
import { randomBytes } from "node:crypto";
import { ownerAt } from "./mainChain/schemas";
import { KELV } from "./mainChain/tokens";
import type { Network } from "./mainOrTest";
import type { ServiceContext } from "./service";
import { parseAddress } from "./tron/transaction";

export type CoinChain = "norvane" | "vexa" | "ethereum" | "bsc" | "tron";

/** Pays the chain's native coin, in its smallest units. Resolves to the transaction's hash. */
export async function payCoin(
  {
    mainChain,
    evmChain,
    tronLedger,
  }: Pick<ServiceContext, "mainChain" | "evmChain" | "tronLedger">,
  { network, chain }: { network: Network; chain: CoinChain },
  to: string,
  amount: bigint,
): Promise<string> {
  if (chain === "tron") {
    return tronLedger(network).pay({ to: parseAddress(to)!, amount: String(amount) });
  }
  if (chain !== "norvane") return evmChain(chain, network).give(to, amount);
  const ledger = mainChain(network);
  return ledger.issue({
    kind: "transfer",
    nonce: randomBytes(16).toString("hex"),
    from: ledger.serviceAddress("payouts"),
    outputs: [{ to: ownerAt(ledger, to), asset: KELV, amount: String(amount) }],
  }).txid;
}
