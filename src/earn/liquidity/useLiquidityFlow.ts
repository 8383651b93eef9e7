import { DEFAULT_TAB_SAFE_TOAST_OFFSET_ANDROID } from "@/base/config/constants";
import type { TextKey } from "@/i18n/keys";
import { hasLoadFailed } from "@/ui/loading/QueryBoundary";
import { useChainQuery } from "../wallet/useChainQuery";
import { useVexaWallet } from "../wallet/useVexaWallet";
import type { Write } from "../write/contractWrite";
import { hasSucceeded } from "../write/runWithToast";
import { useFlow } from "../write/useFlow";
import { type EarnAccount, earnFlow } from "../write/writeNote";
import { addLiquidity, readUnderlying, removeLiquidity } from "./lending";
import type { BridgeLiquidityPool } from "./pool";

const always = () => true;

function useLiquidityFlow(name: string, success: TextKey) {
  const { account } = useVexaWallet();
  const { run, running, failure } = useFlow({ isInline: always });
  const error = failure?.text;
  return {
    stage: !running ? "idle" : running.step === "approve" ? "approving" : "working",
    /** No error is shown if the user rejected the transaction. */
    error: error && !/rejected|denied/i.test(error) ? error : undefined,
    /** Resolves to whether the flow succeeded, no matter how long that takes. */
    execute: async (steps: (account: EarnAccount, write: Write) => Promise<void>) => {
      const flow = {
        ...earnFlow(name, success, "otherAssets:send.transactionFailed"),
        bottomOffset: DEFAULT_TAB_SAFE_TOAST_OFFSET_ANDROID,
      };
      return hasSucceeded(await run(account, flow, (write) => steps(account!, write)));
    },
  } as const;
}

/** Adds liquidity to a pool. Amounts are in base units of the token that the pool accepts. */
export function useAddBridgeLiquidity(pool: BridgeLiquidityPool) {
  const { execute, ...state } = useLiquidityFlow(
    `lend add|${pool.id}`,
    "tradeAndEarn:bridgeLiquidity.depositSuccess",
  );
  const query = useChainQuery(["underlying", pool.underlyingTokenAddress], (context) =>
    readUnderlying(context, pool.underlyingTokenAddress),
  );
  return {
    ...state,
    /** The wallet's balance of the token that the pool accepts. Undefined until it's loaded. */
    underlying: query.data,
    hasLoadFailed: hasLoadFailed(query),
    addLiquidity: (amount: bigint) =>
      execute((account, write) => addLiquidity(account, write, pool, amount)),
  };
}

/** Removes liquidity from a pool. Amounts are in base units of the pool's own token. */
export function useRemoveBridgeLiquidity(pool: BridgeLiquidityPool) {
  const { execute, ...state } = useLiquidityFlow(
    `lend remove|${pool.id}`,
    "tradeAndEarn:bridgeLiquidity.redeemSuccess",
  );
  return {
    ...state,
    removeLiquidity: (amount: bigint) =>
      execute((account, write) => removeLiquidity(account, write, pool, amount)),
  };
}
