import { erc20Abi, type Hex, type PublicClient } from "viem";

/** In base units. */
export const readTokenBalance = (
  client: Pick<PublicClient, "readContract">,
  token: Hex,
  holder: Hex,
): Promise<bigint> =>
  client.readContract({
    address: token,
    abi: erc20Abi,
    functionName: "balanceOf",
    args: [holder],
  });
