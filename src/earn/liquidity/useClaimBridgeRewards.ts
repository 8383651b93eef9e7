import { create } from "zustand";
import { announceFailure, announceSuccess, announceWait } from "../write/announce";
import { DEFAULT_TAB_SAFE_TOAST_OFFSET_ANDROID } from "@/base/config/constants";
import { i18n } from "@/i18n/i18n";
import type { TextKey } from "@/i18n/keys";
import { useVexaWallet } from "../wallet/useVexaWallet";
import type { EarnFlow } from "../write/writeNote";
import type { BridgeLiquidityPool } from "./pool";

/** The pools whose rewards are being claimed right now, from whichever screen. */
const useRunningClaims = create<{ pools: readonly string[] }>()(() => ({ pools: [] }));

const change = (next: (pools: readonly string[]) => readonly string[]) =>
  useRunningClaims.setState(({ pools }) => ({ pools: next(pools) }));

const flowOf = ({ id }: BridgeLiquidityPool): EarnFlow => ({
  name: `bridge reward|${id}`,
  success: { key: "tradeAndEarn:bridgeLiquidity.claimSuccess" },
  failure: { key: "tradeAndEarn:bridgeLiquidity.claimFailed", tellsReason: true },
  bottomOffset: DEFAULT_TAB_SAFE_TOAST_OFFSET_ANDROID,
});

/** Claims what has been earned in a pool, and tells the end in a toast. Pools don't wait for each other. */
export function useClaimBridgeRewards() {
  const { account } = useVexaWallet();
  const running = useRunningClaims((state) => state.pools);
  const claim = async (pool: BridgeLiquidityPool, amount: bigint): Promise<void> => {
    if (!account || useRunningClaims.getState().pools.includes(pool.id)) return;
    change((pools) => [...pools, pool.id]);
    const flow = flowOf(pool);
    try {
      const [{ runFlow }, { claimRewards }] = await Promise.all([
        import("../write/contractWrite"),
        import("./claimRewards"),
      ]);
      await runFlow(account, flow, (write) => claimRewards(account, write, pool, amount));
      announceSuccess(flow);
    } catch (failure) {
      const { messageKey } = failure as { messageKey?: TextKey };
      const { message } = failure as Error;
      if (messageKey) announceWait(flow, i18n.t(messageKey));
      else if (!/rejected|denied/i.test(message)) announceFailure(flow, message);
    } finally {
      change((pools) => pools.filter((id) => id !== pool.id));
    }
  };
  return { claim, isClaiming: (poolId: string) => running.includes(poolId) };
}
