import { erc20Abi, type Hex } from "viem";
import type { SwapToken } from "../contracts/swapTokens";
import { useChainQuery } from "../wallet/useChainQuery";
import { useVexaWallet } from "../wallet/useVexaWallet";
import { ensureAllowance } from "../write/contractWrite";
import type { useFlow } from "../write/useFlow";

/**
 * Whether a contract needs approval to spend an amount of a token, and a function that approves it. The chain's native
 * coin never needs approval.
 */
export function useTokenApproval(
  token: SwapToken | undefined,
  spender: string | undefined,
  /** In base units. */
  amount: bigint,
  { run, running }: Pick<ReturnType<typeof useFlow>, "run" | "running">,
) {
  const { account } = useVexaWallet();
  const contract = token?.isNative ? undefined : token?.address;
  const { data: allowance, refetch } = useChainQuery(
    ["allowance", contract, spender],
    ({ client, address }) =>
      client.readContract({
        address: contract!,
        abi: erc20Abi,
        functionName: "allowance",
        args: [address, spender as Hex],
      }),
    { enabled: !!contract && !!spender },
  );
  const flow = `approval|${contract}|${spender}`;
  return {
    isNeeded: !!token && !token.isNative && amount > 0n && (allowance ?? 0n) < amount,
    isApproving: running?.flow === flow,
    approve: (success?: "tradeAndEarn:swap.approveSuccess") =>
      run(
        account,
        {
          name: flow,
          success: success && { key: success },
          failure: { key: "tradeAndEarn:swap.approveFailed" },
        },
        async (write) => {
          await ensureAllowance(account!, (step) => write({ ...step, isLast: true }), {
            token: contract,
            spender,
            amount,
            isUnlimited: true,
          });
          // Refetch even if no approval was sent, since that means that the loaded allowance is out of date.
          await refetch();
        },
      ),
  };
}
