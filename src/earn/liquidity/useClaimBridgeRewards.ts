import { create } from "zustand";
import { DEFAULT_TAB_SAFE_TOAST_OFFSET_ANDROID } from "@/base/config/constants";
import { refetchChainQuery } from "../wallet/useChainQuery";
import { useVexaWallet } from "../wallet/useVexaWallet";
import { announceFailure } from "../write/announce";
import { runFlow } from "../write/contractWrite";
import { runWithToast } from "../write/runWithToast";
import { type EarnFlow, earnFlow } from "../write/writeNote";
import { claimRewards } from "./claimRewards";
import type { BridgeLiquidityPool } from "./pool";
import { POSITIONS_QUERY } from "./useBridgeLiquidity";

/** The pools whose rewards are being claimed right now, on any screen. */
const useRunningClaimsStore = create<{ pools: readonly string[] }>()(() => ({ pools: [] }));

const updateRunningPools = (next: (pools: readonly string[]) => readonly string[]) =>
  useRunningClaimsStore.setState(({ pools }) => ({ pools: next(pools) }));

const flowOf = ({ id }: BridgeLiquidityPool): EarnFlow => ({
  ...earnFlow(
    `bridge reward|${id}`,
    "tradeAndEarn:bridgeLiquidity.claimSuccess",
    "tradeAndEarn:bridgeLiquidity.claimFailed",
  ),
  bottomOffset: DEFAULT_TAB_SAFE_TOAST_OFFSET_ANDROID,
});

/** Claims a pool's rewards, and reports the result in a toast. Several pools can be claimed at the same time. */
export function useClaimBridgeRewards() {
  const { account } = useVexaWallet();
  const running = useRunningClaimsStore((state) => state.pools);
  const claim = async (pool: BridgeLiquidityPool, amount: bigint): Promise<void> => {
    if (!account || useRunningClaimsStore.getState().pools.includes(pool.id)) return;
    updateRunningPools((pools) => [...pools, pool.id]);
    const flow = flowOf(pool);
    const steps = () =>
      runFlow(account, flow, (write) => claimRewards(account, write, pool, amount));
    await runWithToast(flow, steps, (text) => {
      if (!/rejected|denied/i.test(text)) announceFailure(flow, text);
    });
    // Until this is done, the old amount is still shown, and another press would claim it again.
    await refetchChainQuery(account, POSITIONS_QUERY);
    updateRunningPools((pools) => pools.filter((id) => id !== pool.id));
  };
  return { claim, isClaiming: (poolId: string) => running.includes(poolId) };
}
