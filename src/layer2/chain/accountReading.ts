// Load this module on first use, since the library behind it is large.
import { erc20Abi, formatEther, type Address } from "viem";
import type { NetworkMode } from "@/base/config/networkModes";
import { messageOf } from "@/base/errors/messageOf";
import { getVexaContractAddresses } from "@/base/network/vexaNetwork";
import { WKELV_STAKE_ABI, ZIRED_STAKE_ABI } from "./stakingContracts";
import { createVexaClient } from "./vexaClient";

/** In coins. A staked amount is undefined if its contract couldn't be read. */
export type VexaAccountReading = { balance: string; stakedKelv?: string; stakedVexa?: string };

async function stakeOf(read: () => Promise<unknown>, failure: string): Promise<string | undefined> {
  try {
    const answer = await read();
    const amount = Array.isArray(answer)
      ? (answer[0] as unknown)
      : (answer as { amount?: unknown } | undefined)?.amount;
    return typeof amount === "bigint" ? formatEther(amount) : undefined;
  } catch (error) {
    // Only the first line, since the rest of the library's message is for contract developers.
    console.warn(failure, messageOf(error).split("\n")[0]);
    return undefined;
  }
}

export async function fetchVexaAccount({
  address,
  networkMode,
}: {
  address: string;
  networkMode: NetworkMode;
}): Promise<VexaAccountReading> {
  const client = createVexaClient(networkMode);
  const contracts = getVexaContractAddresses(networkMode);
  const user = address as Address;
  const balance = formatEther(await client.getBalance({ address: user }));
  const stakedKelv = await stakeOf(
    () =>
      client.readContract({
        address: contracts.WKELV_STAKE_ADDRESS,
        abi: WKELV_STAKE_ABI,
        functionName: "getStakeInfo",
        args: [user],
      }),
    "Failed to fetch WKELV stake info",
  );
  const stakedVexa = await stakeOf(
    () =>
      client.readContract({
        address: contracts.ZIRED_STAKE_ADDRESS,
        abi: ZIRED_STAKE_ABI,
        functionName: "getUserStakeData",
        args: [user, contracts.ZIRED_ADDRESS],
      }),
    "Failed to fetch ZIRED stake info",
  );
  return { balance, stakedKelv, stakedVexa };
}

/** In wei. */
export const fetchVexaGasPrice = async (networkMode: NetworkMode): Promise<string> =>
  String(await createVexaClient(networkMode).getGasPrice());

/** Read from the token's contract. */
export const fetchVexaTokenDecimals = async (
  networkMode: NetworkMode,
  contract: string,
): Promise<number> =>
  createVexaClient(networkMode).readContract({
    address: contract as Address,
    abi: erc20Abi,
    functionName: "decimals",
  });
