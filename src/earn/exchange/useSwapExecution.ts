import { useVexaWallet } from "../wallet/useVexaWallet";
import type { useFlow } from "../write/useFlow";
import { executeSwap, type SwapRequest } from "./swap";

/** Swaps, and reports the result in a toast. */
export function useSwapExecution({
  run,
  running,
}: Pick<ReturnType<typeof useFlow>, "run" | "running">) {
  const { account } = useVexaWallet();
  return {
    isSwapping: running?.flow.startsWith("swap|") === true,
    executeSwap: (request: SwapRequest) =>
      run(
        account,
        {
          name: `swap|${request.tokenIn.symbol}`,
          success: { key: "tradeAndEarn:swap.swapSuccess" },
          failure: { key: "tradeAndEarn:swap.swapFailed" },
        },
        (write) => executeSwap(account!, write, request),
      ),
  };
}
