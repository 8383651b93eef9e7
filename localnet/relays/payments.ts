// What was paid through the forwarders, according to the chains.
import type { EvmChain } from "../evm/chain";
import { addressIn } from "../evm/logs";

type Log = { address: string; topics: string[]; data: string; transactionHash: string };

/** Amounts are in base units. The sender paid `amount` plus `fee`. */
export type Payment = {
  hash: string;
  from: string;
  to: string;
  token: string;
  amount: string;
  fee: string;
  nonce: string;
};

/**
 * The first topic identifies the event, so the addresses start at the second.
 */
export function paymentIn({ topics, data, transactionHash }: Log): Payment {
  const [from, to] = topics.slice(1).map(addressIn);
  // After the `0x`, each 64 digits are one 32-byte word: token, amount, fee, nonce.
  const words = data
    .slice(2)
    .match(/.{64}/g)!
    .map((digits) => BigInt(`0x${digits}`));
  const [amount, fee, nonce] = words.slice(1).map(String);
  return {
    hash: transactionHash,
    from: from!,
    to: to!,
    token: `0x${words[0]!.toString(16).padStart(40, "0")}`,
    amount: amount!,
    fee: fee!,
    nonce: nonce!,
  };
}

export async function paymentsThrough(chain: EvmChain, forwarder: string): Promise<Payment[]> {
  // Searches the whole chain without a topic filter, so `paymentIn` has to fit whatever the
  // forwarder logs.
  const filter = { address: forwarder, fromBlock: "0x0", toBlock: "latest" };
  return ((await chain.read("eth_getLogs", [filter])) as Log[]).map(paymentIn);
}
