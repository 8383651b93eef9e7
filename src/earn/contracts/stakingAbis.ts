// The staking contracts of the layer-2 chain, with only the functions that the wallet calls. Load this module only
// where it's needed: it imports viem, which is large.
import { parseAbi } from "viem";

/** Staking of WKELV. */
export const WkelvStakeAbi = parseAbi([
  "struct StakeInfo { uint256 amount; uint256 latestTime; uint256 endLockupTime; uint256 cvxVexaAmount; }",
  "function getStakeInfo(address user) view returns (StakeInfo)",
  "function getTotalKelvStaked() view returns (uint256)",
  "function getTotalStaked() view returns (uint256)",
  "function unDistributedRewards() view returns (uint256)",
  "function isDistributing() view returns (bool)",
  "function paused() view returns (bool)",
  "function stakeKelv(uint256 amount, uint256 lockupTime)",
  "function unstakeKelv(uint256 amount)",
  "function addStakeAmount(uint256 amount)",
  "function extendStakeTime(uint256 additionalTime)",
  "error EnforcedPause()",
]);

/** Staking of ZIRED, which is wrapped VEXA. */
export const StakedVexaV2Abi = parseAbi([
  "function getUserStakeData(address user, address asset) view returns (uint256 amount, uint256 weight, uint256 rewardDebt, uint256 rewards, uint64 lockEnd, uint64 lastStakeTime)",
  "function getLockStatus(address user) view returns (uint64 currentLockEnd, uint256 currentWeight, bool isLocked, uint64 remainingLockDays, bool canExtend)",
  "function getAssetPoolData(address asset) view returns (uint256 totalWeight, uint256 remainingPool, uint64 lastDay, uint256 totalStaked)",
  "function getCurrentRewardsBalance(address staker) view returns (uint256)",
  "function stakeWithLockDays(address onBehalfOf, uint256 amount, uint64 lockDays)",
  "function claimRewards(address to, uint256 amount)",
  "function redeem(address to, uint256 amount)",
  "function extendLockPeriod(uint64 additionalLockDays)",
  "error EnforcedPause()",
]);
