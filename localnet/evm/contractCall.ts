import type { Abi, Hex } from "viem";

/**
 * A call to a function whose signature is written as in Solidity: "function getNonce(address) view returns (uint256)".
 * `viem` is only loaded on the first call, so that the network starts without it.
 */
export async function contractCall(signature: string, args: readonly unknown[]) {
  const { parseAbi, encodeFunctionData, decodeFunctionResult } = await import("viem");
  const abi: Abi = parseAbi([signature] as readonly string[]);
  return {
    data: encodeFunctionData({ abi, args }),
    read: (answer: string): unknown => decodeFunctionResult({ abi, data: answer as Hex }),
  };
}

/** Reads from a contract, through the node of an EVM chain or of Tron. */
type ContractReader = <Answer>(
  to: string,
  signature: string,
  ...args: unknown[]
) => Promise<Answer>;

export const contractReader =
  (ethCall: (to: string, data: Hex) => Promise<string>): ContractReader =>
  async <Answer>(to: string, signature: string, ...args: unknown[]) => {
    const { data, read } = await contractCall(signature, args);
    return read(await ethCall(to, data)) as Answer;
  };
