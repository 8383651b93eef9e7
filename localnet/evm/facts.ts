/*
 * Turns a transaction hash into the details that a facts page shows. The transaction and its
 * receipt are read together through `chain.read`. A call to a genesis token with transfer input is
 * shown in that token, and everything else as a movement of the chain's coin. Without a receipt,
 * status and fee are "pending".
 */
import { formatCoins, type TransferFacts } from "../factsPage";
import { type EvmChain, TRANSFER } from "./chain";

type NodeTransaction = { from: string; to: string | null; value: string; input: string };
type Receipt = {
  status: string;
  blockNumber: string;
  gasUsed: string;
  effectiveGasPrice: string;
};

/** A transfer of the chain's coin, or of a token in its `genesis`. */
export async function evmFactsOf(
  chain: EvmChain,
  hash: string,
): Promise<TransferFacts | undefined> {
  if (!/^0x[0-9a-f]{64}$/i.test(hash)) return undefined;
  const [tx, receipt] = (await Promise.all([
    chain.read("eth_getTransactionByHash", [hash]),
    chain.read("eth_getTransactionReceipt", [hash]),
  ])) as [NodeTransaction | null, Receipt | null];
  if (!tx) return undefined;
  const { symbol, tokens } = chain.genesis;
  const token = tokens.find(({ address }) => address.toLowerCase() === tx.to?.toLowerCase());
  // After the four-byte selector, the address fills the last 40 of its word's 64 digits, so 24 are
  // skipped. The amount is the next word. Without a match, both are undefined.
  const [, recipient, amount] = /^0xa9059cbb.{24}(.{40})(.{64})/.exec(tx.input) ?? [];
  const isToken = token && tx.input.startsWith(TRANSFER) && recipient && amount;
  return {
    status: !receipt ? "pending" : receipt.status === "0x1" ? "success" : "failed",
    block: receipt ? Number(receipt.blockNumber) : undefined,
    from: tx.from,
    to: isToken ? `0x${recipient}` : (tx.to ?? "none"),
    amount: isToken
      ? formatCoins(BigInt(`0x${amount}`), token.decimals, token.symbol)
      : formatCoins(BigInt(tx.value), 18, symbol),
    fee: receipt
      ? formatCoins(BigInt(receipt.gasUsed) * BigInt(receipt.effectiveGasPrice), 18, symbol)
      : "pending",
  };
}
