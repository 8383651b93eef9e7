import type { TextKey } from "@/i18n/keys";
import { useVexaWallet } from "../wallet/useVexaWallet";
import type { Write } from "../write/contractWrite";
import type { useFlow } from "../write/useFlow";
import {
  addLiquidity,
  collectFees,
  increaseLiquidity,
  type IncreaseLiquidityParams,
  type AddLiquidityParams,
  type PoolPosition,
  removeLiquidity,
} from "./poolPositions";

/** Actions on the wallet's positions in the exchange's pools. */
export function usePoolLiquidity({
  run,
  running,
}: Pick<ReturnType<typeof useFlow>, "run" | "running">) {
  const { account } = useVexaWallet();
  const runPoolFlow = (
    name: string,
    success: TextKey,
    failure: TextKey,
    steps: (write: Write) => Promise<unknown>,
  ) => run(account, { name, success: { key: success }, failure: { key: failure } }, steps);
  const isRunning = (name: string) => running?.flow.startsWith(`${name}|`) === true;
  return {
    addLiquidity: (request: AddLiquidityParams) =>
      runPoolFlow(
        `pool add|${request.token0.symbol}|${request.token1.symbol}|${request.fee}`,
        "tradeAndEarn:pool.addSuccess",
        "tradeAndEarn:pool.addFailed",
        (write) => addLiquidity(account!, write, request),
      ),
    isAddingLiquidity: isRunning("pool add"),
    increaseLiquidity: (request: IncreaseLiquidityParams) =>
      runPoolFlow(
        `pool increase|${request.tokenId}`,
        "tradeAndEarn:pool.addSuccess",
        "tradeAndEarn:pool.addFailed",
        (write) => increaseLiquidity(account!, write, request),
      ),
    isIncreasingLiquidity: isRunning("pool increase"),
    /** Removes all of the position's liquidity, and collects its fees. */
    removeLiquidity: (position: PoolPosition) =>
      runPoolFlow(
        `pool remove|${position.tokenId}`,
        "tradeAndEarn:pool.removeSuccess",
        "tradeAndEarn:pool.removeFailed",
        (write) => removeLiquidity(account!, write, position),
      ),
    isRemovingLiquidity: isRunning("pool remove"),
    collectFees: (tokenId: bigint) =>
      runPoolFlow(
        `pool collect|${tokenId}`,
        "tradeAndEarn:pool.collectSuccess",
        "tradeAndEarn:pool.collectFailed",
        (write) => collectFees(account!, write, tokenId),
      ),
    isCollectingFees: isRunning("pool collect"),
  };
}
