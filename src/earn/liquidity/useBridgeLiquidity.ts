import { getBridgeLiquidityAddresses } from "../contracts/addresses";
import { useChainQuery } from "../wallet/useChainQuery";
import { useVexaWallet } from "../wallet/useVexaWallet";
import { fetchPools } from "./liquidityService";
import type { BridgeLiquidityPool } from "./pool";
import { readPositions } from "./positions";
import { claimsOf, useRewardClaimStore } from "./useRewardClaimStore";

export const POSITIONS_QUERY = "liquidity positions";
const POOLS_INTERVAL_MS = 60_000;
const POSITIONS_INTERVAL_MS = 15_000;

/** The pools of the current layer-2 chain. */
export function useBridgeLiquidityPools() {
  const chainId = useVexaWallet().chain?.id;
  return useChainQuery(
    ["liquidity pools", String(chainId)],
    async () => (await fetchPools()).filter((pool) => pool.chainId === chainId),
    { pollInterval: POOLS_INTERVAL_MS, isPublic: true },
  );
}

/** The wallet's positions in these pools, in the same order. */
export function useBridgeLiquidityPosition(pools: readonly BridgeLiquidityPool[] | undefined) {
  const { address = "", networkMode } = useVexaWallet();
  const claims = useRewardClaimStore((state) => state.claims);
  const claimed = claimsOf(claims, { networkMode, address }).map(({ poolId }) => poolId);
  const { lmAddress } = getBridgeLiquidityAddresses(networkMode);
  const query = useChainQuery(
    [POSITIONS_QUERY, lmAddress, ...(pools ?? []).map(({ id }) => id)],
    (context) => readPositions(context, pools ?? []),
    { pollInterval: POSITIONS_INTERVAL_MS, enabled: !!pools && pools.length > 0 },
  );
  const positions = query.data?.positions ?? [];
  return {
    positions,
    /** A claim that was started can be continued even if no new rewards are pending. */
    mayClaim: (poolId: string, pending: bigint) => pending > 0n || claimed.includes(poolId),
    totalPendingWei: positions.reduce((sum, { rewards }) => sum + rewards.pending, 0n),
    totalClaimedWei: query.data?.totalClaimedWei ?? 0n,
    query,
  };
}
