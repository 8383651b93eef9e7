// What relays read from an EVM chain.
import type { EvmChain } from "../evm/chain";
import { contractReader } from "../evm/contractCall";

/**
 * Each read is an `eth_call` on the latest block, so it sees the state after the last mined block
 * and sends no transaction.
 */
export const contractReaderOf = (chain: EvmChain) =>
  contractReader(
    async (to, data) => (await chain.read("eth_call", [{ to, data }, "latest"])) as string,
  );

export const allowanceOf = (chain: EvmChain, token: string, owner: string, spender: string) =>
  contractReaderOf(chain)<bigint>(
    token,
    "function allowance(address, address) view returns (uint256)",
    owner,
    spender,
  );

export const balanceOf = (chain: EvmChain, token: string, owner: string) =>
  contractReaderOf(chain)<bigint>(
    token,
    "function balanceOf(address) view returns (uint256)",
    owner,
  );

/** Undefined until the transaction is mined, then whether it succeeded. */
export async function resultOf(chain: EvmChain, hash = ""): Promise<boolean | undefined> {
  // The node has no receipt until the transaction is in a block, and that gap is what becomes
  // undefined.
  const receipt = await chain.read("eth_getTransactionReceipt", [hash]);
  // A reverted transaction does have a receipt, with another status, so it gives false.
  return receipt ? (receipt as { status: string }).status === "0x1" : undefined;
}
